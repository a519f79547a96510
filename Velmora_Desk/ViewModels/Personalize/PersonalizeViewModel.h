#pragma once

#include "Base/Clock.h"
#include "Models/Personalize.h"
#include "Persistence/DBCentralManager.h"
#include "State/Exposed.h"
#include "State/Toast.h"
#include "ViewModels/Personalize/ApplicationLookup.h"
#include "ViewModels/Personalize/WidgetGrid.h"

class DeviceSync;
class SettingsPush;
struct CategoryCreateModel;

// What a user has made of the device's home screen.
struct HomeScreen {
    WidgetGrid grid;
    QList<WidgetModel> drawer;
    WallpaperModel background;
    QList<PersonalizeLayoutModel> unknown; // widgets that can't be shown: they stay in their cells, out of sight
};

bool hasApplication(const QList<WidgetModel> &widgets, qint64 appId);

// The current user's home screen as it is stored, and the changes that the person makes to it. Other screens may call
// any of this at any time. Main thread only.
class PersonalizeViewModel : public QObject {
    Q_OBJECT
    EXPOSED(Toast, toast)

public:
    struct Needs {
        AppConstants &constants;
        ApplicationLookup &lookup;
        Tables &tables;
        DeviceSync &sync;
        SettingsPush &settingsPush;
        Clock &clock;
        Queue &main;
    };

    explicit PersonalizeViewModel(Needs needs);

    // Reads wallpapers, home screen and applications. False when that can't be done now: what is shown stays.
    bool loadUserPersonalizeDBData();

    // Applies `edit` to the home screen as it is stored now; stores what comes of it, and sends it. False when the
    // edit has answered so, and when that can't be done now, which the person is told.
    using Edit = std::function<bool(HomeScreen &)>;
    bool change(const Edit &edit);
    // Brings what is stored up to date with the rapid tasks that are on it.
    void generateLayoutModel() {
        change([](HomeScreen &) { return true; });
    }

    // The grid.

    const WidgetGrid &gridWidgets() const { return home.grid; }
    // Puts the widget at the first place where it fits. False when there is none.
    bool addWidget(const WidgetModel &widget);
    // An application that the user has just got: on the first free cell, if there is one and it is not on the grid
    // already.
    void placeAddedApplication(qint64 appId);

    // The drawer.

    const QList<WidgetModel> &drawerDroppedWidgets() const { return home.drawer; }
    bool isInDrawer(qint64 appId) const { return hasApplication(home.drawer, appId); }
    // Puts the application into the drawer or takes it out; its pin follows. False when that couldn't be stored.
    bool applyPinToDrawerChange(qint64 appId, bool pinned);

    // The applications.

    const QList<WidgetModel> &availableAppWidgets() const { return applicationWidgets; }
    bool isAppInstalledOnMac(qint64 appId) const { return needs.lookup.isAppInstalled(appId, userApplicationDB); }
    // Takes the widgets of a deleted application out of the grid and the drawer.
    void removeApplicationWidgets(qint64 appId);
    // Finds out which applications this computer has. With `syncToDevice`, the device is told of all the user's
    // applications afterwards, else only if something has changed. Returns at once.
    void syncApplicationAvailabilityToPc(bool syncToDevice) { needs.lookup.syncAvailability(syncToDevice); }
    // Tells the device which applications the user has, and which of them are here.
    void sendApplications();

    // The wallpapers.

    const QList<WallpaperModel> &availableWallpaper() const { return wallpapers; }
    const WallpaperModel &backgroundImage() const { return home.background; }
    // False when that couldn't be stored.
    bool selectWallpaper(const WallpaperModel &wallpaper);

    // The widget that is being dragged.

    const std::optional<WidgetModel> &draggingWidget() const { return dragged; }
    void startDragSession(const WidgetModel &widget);
    void clearDragSession(const char *reason);

    void showNoSpaceToast() { toast.show("No space available on grid."); }

Q_SIGNALS:
    // Grid, drawer, applications and wallpapers have been read anew.
    void changed();

private:
    bool isSyncing() const;
    Found<PersonalizeDataModel> read(qint64 userId);
    std::optional<WidgetModel> makeLayoutWidget(const PersonalizeLayoutModel &entry,
                                                const std::optional<CategoryCreateModel> &task) const;
    QList<WidgetModel> storedDrawer(const PersonalizeDataModel &stored) const;

    bool store(const PersonalizeDataModel &stored, const HomeScreen &changed);
    bool syncDrawerPinsToApplicationRows(qint64 userId, const HomeScreen &changed);

    WidgetModel applicationWidget(qint64 appId, WidgetSize size = WidgetSize::small_1x1) const;

    const Needs needs;

    std::optional<qint64> shownUser; // whose home screen this is
    HomeScreen home;
    std::optional<ApplicationDBModel> userApplicationDB;
    QList<WidgetModel> applicationWidgets;
    QList<WallpaperModel> wallpapers;

    // An empty home screen is neither stored nor sent. This is what was stored when the person took the last widget
    // off: as long as it is, the grid stays empty here.
    QByteArray emptiedHome;

    std::optional<WidgetModel> dragged;
};
