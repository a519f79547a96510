#include "Views/Applications/Grid/ShortcutGrid.h"

#include "ViewModels/Applications/ApplicationShortcuts.h"
#include "ViewModels/Applications/ApplicationViewModel.h"

#include <QLineF>

namespace {

constexpr qsizetype mostShortcuts = 9;

QString gridKey(const ShortcutData &item) { return QString::number(item.id) + u'_' + item.type; }

std::optional<ShortcutData> withKey(const QString &key, const QList<ShortcutData> &items) {
    const auto item = std::ranges::find(items, key, gridKey);
    return item == items.end() ? std::nullopt : std::optional(*item);
}

// Makes room for one more, unless those that are `seen` fill the grid. What can't be shown here, such as a shortcut
// that only a newer version knows, gives way, the last one first.
bool makeRoom(QList<ShortcutType> &references, const QList<ShortcutType> &seen) {
    for (qsizetype last = references.size() - 1; last >= 0 && references.size() >= mostShortcuts; --last)
        if (!seen.contains(references[last]))
            references.removeAt(last);
    return references.size() < mostShortcuts;
}

} // namespace

ShortcutGrid::ShortcutGrid(ApplicationViewModel &model) : model(model) {
    connect(&model, &ApplicationViewModel::changed, this,
            [this] { tiles.set(this->model.selectedShortcuts(), std::bind_front(&ShortcutGrid::describe, this)); });
}

QVariantMap ShortcutGrid::describe(const ShortcutData &item) const {
    return {{"key", gridKey(item)},
            {"id", item.id},
            {"name", item.name},
            {"iconName", item.type == "macros" ? "tools_action" : item.iconName},
            {"isAlreadySelected", model.isShortcutSelected(item)}};
}

bool ShortcutGrid::holds(const QString &key) const { return withKey(key, model.selectedShortcuts()).has_value(); }

bool ShortcutGrid::performDrop(const QString &key, QPointF point, const QVariantList &centres) {
    const auto nearest = std::ranges::min_element(
        centres, {}, [point](const QVariant &centre) { return QLineF(point, centre.toPointF()).length(); });
    return place(key, int(nearest - centres.begin()));
}

bool ShortcutGrid::place(const QString &key, int index) {
    QList<ShortcutData> others = model.selectedShortcuts();
    const QList<ShortcutData> known = others + model.shortcutsData() + model.appMacros();
    const auto item = withKey(key, known);
    if (!item)
        return false;
    others.removeOne(*item);
    const QList<ShortcutType> behind = referencesTo(others.sliced(std::clamp<qsizetype>(index, 0, others.size())));

    const ShortcutType placed{item->id, item->type};
    return model.changeShortcuts([&](QList<ShortcutType> &references) {
        if (!references.removeOne(placed) && !makeRoom(references, referencesTo(known))) {
            model.toast.show("You can only add up to 9 shortcuts.");
            return false;
        }
        // Goes before the shortcut that it was dropped on, wherever that is by now: the device may have moved it.
        references.insert(std::ranges::find_first_of(references, behind) - references.begin(), placed);
        return true;
    });
}

void ShortcutGrid::deleteShortcut(const QString &key) {
    if (const auto item = withKey(key, model.selectedShortcuts()))
        model.changeShortcuts([&](QList<ShortcutType> &references) {
            return references.removeOne(ShortcutType{item->id, item->type});
        });
}
