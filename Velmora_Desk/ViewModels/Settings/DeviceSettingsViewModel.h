#pragma once

#include "ViewModels/Settings/ShownSettings.h"

// The settings of the device itself, for the current user, published under the names of their columns. It remembers the
// options of a group that was switched off, but only for as long as it lives. Main thread only.
class DeviceSettingsViewModel : public QObject {
    Q_OBJECT
    PUBLISHED(QVariantMap, device)
    PUBLISHED(QVariantMap, mouseClick)
    PUBLISHED(QVariantMap, dpi)
    PUBLISHED(QVariantMap, touchBlocker)
    // The place of the DPI slider among `dpiLabels`.
    PUBLISHED(int, sliderValue, 2)
    Q_PROPERTY(QStringList dpiLabels READ dpiLabels CONSTANT)

public:
    explicit DeviceSettingsViewModel(const ScreenServices &services);

    void loadDeviceSettings();
    // Makes the rows that the user doesn't have yet, and tells the device of all of them.
    void sendAll();

    // The person has worked a switch. `name` is its column, or "touchBlockerEnabled".
    Q_INVOKABLE void updateSetting(const QString &name, bool value);
    // The person has let go of the slider, at or between its stops.
    Q_INVOKABLE void selectDpi(double place);

    static QStringList dpiLabels();

private:
    void storeDeviceSetting(const QString &name, bool value);
    void followDisplayOff(Settings &settings, const QString &name, bool value) const;
    void followHaptics(Settings &settings, const QString &name, bool value) const;
    void normalize(Settings &settings);
    void rememberTimer(const Settings &settings);

    const ScreenServices &services;
    ShownSettings<DeviceSettingsDBManager> deviceRow;
    ShownSettings<MouseClickDBManager> mouseClickRow;
    ShownSettings<DpiDBManager> dpiRow;
    ShownSettings<TouchBlockerDBManager> touchBlockerRow;
    QString lastSelectedTimeOption = "oneMinute";
    Settings lastHapticState; // an option that isn't in it counts as on
};
