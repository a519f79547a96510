pragma Singleton
import QtQuick

// The tags that a rapid task can be filed under. `id` is the task's `categoryId`.
QtObject {
    readonly property var categoryItems: [
        { id: 1, icon: "rapidplay", name: "Presentation" },
        { id: 2, icon: "rapidbook", name: "Documentation" },
        { id: 3, icon: "rapidbrush", name: "Design" },
        { id: 4, icon: "rapidbox", name: "3D Modeling" },
        { id: 5, icon: "rapidspin", name: "Focus" }
    ]

    // Empty for an id that is no tag.
    function iconOf(id) { return categoryItems.find(item => item.id === id)?.icon ?? "" }
}
