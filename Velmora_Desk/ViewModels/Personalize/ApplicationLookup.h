#pragma once

#include "Base/Queue.h"
#include "Hub/ApplicationAvailability.h"
#include "Models/Widgets.h"
#include "State/AppConstants.h"

#include <QUrl>

class ApplicationLists;
class SettingsPush;
struct Tables;

// What there is to know about an application of the current user, by its id: its name, its icon and whether this
// computer has it. Main thread only.
class ApplicationLookup {
public:
    ApplicationLookup(AppConstants &constants, ApplicationLists &lists, Tables &tables, SettingsPush &settingsPush,
                      Queue &worker)
        : constants(constants), lists(lists), tables(tables), settingsPush(settingsPush), worker(worker) {}

    // "App 57" for an application that nothing here knows.
    QString applicationName(qint64 appId) const;
    // For an Image, never empty. A file that was replaced has another address.
    QUrl loadAppIcon(qint64 appId) const;
    // For an application of the catalogue, the user's row decides, if it is among `rows`.
    bool isAppInstalled(qint64 appId, const std::optional<ApplicationDBModel> &rows) const;

    // Its `view` is a map with the `picture` to show and whether it `isDimmed`.
    WidgetModel makeAppWidgetModel(qint64 appId, WidgetSize size = WidgetSize::small_1x1, bool isDimmed = false) const;

    // Finds out anew which of the user's applications are here, and stores what has changed, which the device is told.
    // With `tellsAnyway` it is told all the same when nothing has. Returns at once.
    void syncAvailability(bool tellsAnyway);

private:
    // What the answers depend on. A screen asks for hundreds of applications in a row: it is read once for them.
    struct Known {
        ApplicationsHere here;
        qint64 userId, changeCount;
        Found<SystemAppData> added;
    };
    const Known &known() const;

    AppConstants &constants;
    ApplicationLists &lists;
    Tables &tables;
    SettingsPush &settingsPush;
    Queue &worker;
    mutable std::optional<Known> latest;
};
