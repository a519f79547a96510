#pragma once

#include "Base/Clock.h"
#include "Models/Personalize.h"
#include "Persistence/DBCentralManager.h"
#include "State/Exposed.h"
#include "State/Toast.h"
#include "ViewModels/Personalize/ApplicationLookup.h"
#include "ViewModels/Personalize/WidgetGrid.h"

class DataCentralManager;
class DeviceSync;

// This computer's copy of the device's home screen: wallpaper, grid and drawer. Whatever changes it loads it first if
// need be, and then stores and sends it, so other screens may call any of this at any time. Main thread only.
class PersonalizeViewModel : public QObject {
    Q_OBJECT
    EXPOSED(Toast, toast)

public:
    struct Needs {
        AppConstants &constants;
        ApplicationLookup &lookup;
        Tables &tables;
        DataCentralManager &hub;
        DeviceSync &sync;
        Clock &clock;
        Queue &main;
    };

    explicit PersonalizeViewModel(Needs needs);

    // Loading and saving.

    // Reads wallpapers, layout and applications of the current user. False when that can't be done now.
    bool loadUserPersonalizeDBData();
    bool ensureLoaded() { return isLoaded() || loadUserPersonalizeDBData(); }
    // Stores and sends the home screen, unless the device has just this one or the grid is empty.
    void generateLayoutModel();
    // After a rapid task was deleted or renamed: the device's home screen follows.
    void rapidTasksChanged();

    // The grid.

    const WidgetGrid &gridWidgets() const { return grid; }
    void changeGrid(const WidgetGrid &changed);
    // At the first place where it fits. False when there is none.
    bool addWidget(const WidgetModel &widget);
    // An application that the user has just got: on the first free cell, if there is one and it is not on the grid
    // already. The device is then told of all the user's applications.
    void placeAddedApplication(qint64 appId);

    // The drawer.

    const QList<WidgetModel> &drawerDroppedWidgets() const { return drawer; }
    bool isInDrawer(qint64 appId) const;
    // Puts the application into the drawer or takes it out; its pin follows.
    void applyPinToDrawerChange(qint64 appId, bool pinned);

    // The applications.

    const QList<WidgetModel> &availableAppWidgets() const { return applicationWidgets; }
    bool isAppInstalledOnMac(qint64 appId) const { return needs.lookup.isAppInstalled(appId, userApplicationDB); }
    // Of an application whose row has been deleted, from grid and drawer.
    void removeApplicationWidgets(qint64 appId);
    // Returns at once. With `syncToDevice`, the device gets all of the user's applications in the end.
    void syncApplicationAvailabilityToPc(bool syncToDevice);
    // Tells the device which applications the user has, and which of them are here.
    void sendApplications();
    // Looks up names and icons anew, soon; not under a drag, for which it waits a little.
    void refreshAvailabilityPresentationWhenIdle(int retriesRemaining = 6);

    // The wallpapers.

    const QList<WallpaperModel> &availableWallpaper() const { return wallpapers; }
    const WallpaperModel &backgroundImage() const { return background; }
    void selectWallpaper(const WallpaperModel &wallpaper);
    // Lists them anew, after a file has come or gone.
    void loadWallpapersForCurrentUser();

    // The widget that is being dragged.

    const std::optional<WidgetModel> &draggingWidget() const { return dragged; }
    void startDragSession(const WidgetModel &widget);
    void clearDragSession(const char *reason);

    // Says why a widget found no place.
    void showNoSpaceToast();

Q_SIGNALS:
    // Once for each change of grid, drawer, applications or wallpapers, when it is complete.
    void changed();
    // The tables hold another home screen now. Whoever shows it loads it again.
    void outdated();

private:
    bool isLoaded() const;
    void forget();
    bool readHomeScreen(qint64 userId);
    Found<WidgetModel> makeLayoutWidget(const PersonalizeLayoutModel &entry) const;
    void fillDrawer(const PersonalizeDataModel &stored);

    PersonalizeDataModel homeScreen() const;
    bool sendPersonalizeData();
    void syncDrawerPinsToApplicationRows();
    void commit();

    bool clearApplications(const std::function<bool(qint64 appId)> &isGone);
    WidgetModel applicationWidget(qint64 appId, WidgetSize size = WidgetSize::small_1x1) const;
    void rebuildApplicationWidgets();

    const Needs needs;

    std::optional<qint64> loadedUser; // whose home screen this is
    WidgetGrid grid;
    QList<WidgetModel> drawer;
    std::optional<ApplicationDBModel> userApplicationDB;
    QList<WidgetModel> applicationWidgets;
    QList<WallpaperModel> wallpapers;
    WallpaperModel background;
    QByteArray lastLayoutSignature; // of what is stored and on the device; empty when that is not known

    std::optional<WidgetModel> dragged;
    Timer presentationRefresh;
};
