#pragma once

#include "State/Exposed.h"
#include "ViewModels/Settings/DeviceSettingsViewModel.h"

// A screen that shows some of the device's own settings, and leaves all rules to their view model.
class DeviceSettingsScreen : public Screen {
    Q_OBJECT
    EXPOSED(DeviceSettingsViewModel, viewModel)

public:
    explicit DeviceSettingsScreen(const ScreenServices &services) : viewModel(services) {}

    void load() override { viewModel.loadDeviceSettings(); }
    void appear() override { viewModel.sendAll(); }
};

class SoundAndHapticsScreen : public DeviceSettingsScreen {
    Q_OBJECT

public:
    using DeviceSettingsScreen::DeviceSettingsScreen;
};

class AccessibilityScreen : public DeviceSettingsScreen {
    Q_OBJECT

public:
    using DeviceSettingsScreen::DeviceSettingsScreen;
};
