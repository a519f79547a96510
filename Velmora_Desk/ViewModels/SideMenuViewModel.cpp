#include "ViewModels/SideMenuViewModel.h"

#include "Base/Log.h"

#include <algorithm>

void SideMenuViewModel::selectMenuItem(const QString &id) {
    logLine("#####----item---111---", id);
    logLine("#####----item---222---", id);
    auto chosen = std::find_if(items.begin(), items.end(), [&](const MenuItem &item) { return item.id == id; });
    if (chosen == items.end()) {
        qCritical("The menu has no item \"%s\"", qUtf8Printable(id));
        chosen = items.begin();
    }
    show(chosen, chosen->make());
}

void SideMenuViewModel::chooseRow(const QString &title) {
    if (title != "Home" || !isHome())
        selectMenuItem(title);
}

void SideMenuViewModel::goBack() {
    if (item->id == "Rapid Task Create" || item->id == "Rapid Task Update")
        selectMenuItem("Rapid Tasks");
    else if (!isHome())
        selectMenuItem("Home");
}

void SideMenuViewModel::open() {
    isOpen = true;
    view ? shown.show(view) : selectMenuItem("Home");
}

void SideMenuViewModel::close() {
    isOpen = false;
    shown.show(nullptr);
}

void SideMenuViewModel::takeUpProfile() {
    if (view && item->isOfProfile)
        show(item, item->make());
}

void SideMenuViewModel::show(QList<MenuItem>::const_iterator chosen, std::shared_ptr<Screen> screen) {
    hideOutlines = false;
    item = chosen;
    const auto before = std::exchange(view, std::move(screen));
    Q_EMIT selectionChanged();
    main.post([before] {}); // keeps the old screen alive until its QML has gone
    shown.show(isOpen ? view : nullptr);
}

QStringList SideMenuViewModel::settingsItems() const {
    QStringList rows;
    for (const MenuItem &each : items)
        if (each.place == MenuItem::Place::settings)
            rows += each.row;
    return rows;
}
