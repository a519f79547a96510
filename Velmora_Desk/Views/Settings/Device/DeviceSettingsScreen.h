#pragma once

#include "ViewModels/Settings/DeviceSettingsViewModel.h"

// A screen that shows some of the device's own settings, and leaves all rules to their view model.
class DeviceSettingsScreen : public Screen {
    Q_OBJECT
    Q_PROPERTY(QObject *viewModel READ viewModel CONSTANT)

public:
    explicit DeviceSettingsScreen(const ScreenServices &services) : settings(services) {}

    void load() override { settings.loadDeviceSettings(); }
    void appear() override { settings.sendAll(); }

    DeviceSettingsViewModel *viewModel() { return &settings; }

private:
    DeviceSettingsViewModel settings;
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
