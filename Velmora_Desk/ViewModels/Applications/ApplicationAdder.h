#pragma once

#include "Base/Clock.h"
#include "Models/Applications.h"

#include <QSet>

class AppConstants;
class DeviceImages;
class PersonalizeViewModel;
class SettingsPush;
struct Tables;

// Gives a user an application of this computer, and tells the device all about it. It outlives the dialog that asks for
// this. Main thread only.
class ApplicationAdder {
public:
    struct Needs {
        AppConstants &constants;
        Tables &tables;
        SettingsPush &settingsPush;
        DeviceImages &images;
        PersonalizeViewModel &personalize;
        Clock &clock;
        Queue &worker;
        Queue &main;
    };

    explicit ApplicationAdder(Needs needs) : needs(needs) {}

    // The ids of the applications that the user has. None when they can't be read.
    std::optional<QSet<qint64>> addedAppIds(qint64 userId) const;

    // Stores the application for the user, and returns whether that has worked. If so, the device then gets its icon if
    // it can't know it, and the home screen a tile. `done` is called at the end, even if one of these has failed.
    bool addApplication(const ApplicationData &application, bool isOther, qint64 userId, std::function<void()> done);

private:
    void uploadApplicationIcon(const ApplicationData &application, qint64 userId, std::function<void()> done);
    bool saveSystemApplication(const ApplicationData &application, qint64 userId);

    const Needs needs;
    Timer pause;
};
