#pragma once

#include "Hub/DataCentralManager.h"
#include "Input/ApplicationLauncher.h"
#include "Input/AudioControlManager.h"
#include "Input/SystemActions.h"
#include "Models/Keys.h"

// Does what the device's one-cell widgets and shortcuts stand for ("ShortcutsKeyData"), and opens the applications that
// the device names ("ApplicationCurrentData"). Main thread only.
class WidgetsTriggerFromDevice {
public:
    // `worker` does what may wait for the desktop. It must end before this object does.
    WidgetsTriggerFromDevice(DataCentralManager &hub, Clock &clock, InputEvents &input, DesktopActions &desktop,
                             AudioControlManager &audio, ApplicationLauncher &launcher, SystemActions &system,
                             Queue &worker);

    // Runs the widget of the shortcut's name, or else the shortcut itself.
    void trigger(const ShortcutsKeyData &shortcut);

private:
    void openDownloads();
    void openCloudDrive();
    void sendPlayPause();
    void sendEscKey();

    Clock &clock;
    InputEvents &input;
    DesktopActions &desktop;
    SystemActions &system;
    QHash<QString, std::function<void()>> widgetFunctions;
};
