#include "ViewModels/SideMenuViewModel.h"

#include "Base/Log.h"

#include <QHash>

void SideMenuViewModel::selectMenuItem(const QString &id) {
    logLine("#####----item---111---", id);
    logLine("#####----item---222---", id);
    show(id, screenForMenuItem(id));
}

void SideMenuViewModel::chooseRow(const QString &title) {
    if (title != "Home" || item != "Home")
        selectMenuItem(title);
}

void SideMenuViewModel::goBack() {
    if (item == "Rapid Task Create" || item == "Rapid Task Update")
        selectMenuItem("Rapid Tasks");
    else if (item != "Home")
        selectMenuItem("Home");
}

void SideMenuViewModel::close() { show("Home", nullptr); }

void SideMenuViewModel::show(const QString &id, std::shared_ptr<Screen> screen) {
    isBlurEffer = false; // whatever the last screen has left open is gone
    hideOutlines = false;
    item = id;
    view = std::move(screen);
    Q_EMIT selectionChanged();
    shown.show(view);
}

QString SideMenuViewModel::selectedMenuItem() const {
    static const QHash<QString, QString> rows = {
        {"InputMic", "Inputs"},
        {"Nav Swipe Game", "Nav Swipe"},
        {"Nav Swipe Gestures", "Nav Swipe"},
        {"Nav Swipe Navbar", "Nav Swipe"},
        {"PersonalizeFromRapid", "Personalize"},
        {"Rapid Task Create", "Rapid Tasks"},
        {"Rapid Task Update", "Rapid Tasks"},
    };
    return rows.value(item, item);
}
