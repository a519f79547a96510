#include "ViewModels/Settings/DeviceSettingsViewModel.h"

#include "ViewModels/Settings/SwitchGroup.h"

namespace {

const SwitchGroup displayOff{"displayAutoOff", {"thirtySeconds", "oneMinute", "twoMinutes", "fiveMinutes"}};
const SwitchGroup haptics{"hapticEnable", {"keyboardTyping", "dialScrolling", "mouseClicks", "gyroscopeTrigger"}};
const SwitchGroup colorFilter{"colorFilter", {"grayScale", "deuteranopia", "tritanopia", "protanopia"}};

struct DpiOption {
    const char *label;
    qint64 value;
};
constexpr std::array<DpiOption, 5> dpiOptions{
    {{"VERY SLOW", 800}, {"SLOW", 1600}, {"NORMAL", 2400}, {"FAST", 3200}, {"TOO FAST", 4000}}};

void followColorFilter(Settings &settings, const QString &name, bool value) {
    if (name != colorFilter.master)
        colorFilter.setExclusiveOption(settings, name, value);
    else
        value ? colorFilter.choose(settings, "grayScale") : colorFilter.switchOff(settings);
}

} // namespace

DeviceSettingsViewModel::DeviceSettingsViewModel(const ScreenServices &services)
    : services(services),
      deviceRow(services.tables.deviceSettings, services, device, {"DeviceSettingsData", "MouseClickData"},
                [this](Settings &settings) { normalize(settings); }),
      mouseClickRow(services.tables.mouseClick, services, mouseClick, {"DeviceSettingsData", "MouseClickData"}),
      dpiRow(services.tables.dpi, services, dpi, {"DPIData"}),
      touchBlockerRow(services.tables.touchBlocker, services, touchBlocker,
                      {"UnintentionalTouchBlockerData", "DeviceSettingsData", "MouseClickData"}) {}

void DeviceSettingsViewModel::loadDeviceSettings() {
    deviceRow.load();
    mouseClickRow.load();
    dpiRow.load();
    touchBlockerRow.load();
    const auto option = std::ranges::find(dpiOptions, dpiRow.values().value("dpiValue"), &DpiOption::value);
    if (option != dpiOptions.end())
        sliderValue = int(option - dpiOptions.begin());
}

void DeviceSettingsViewModel::sendAll() {
    deviceRow.makeRow();
    mouseClickRow.makeRow();
    dpiRow.makeRow();
    touchBlockerRow.makeRow();
    if (const std::optional<qint64> user = services.constants.currentUserId())
        services.settingsPush.changed(
            {"DeviceSettingsData", "MouseClickData", "UnintentionalTouchBlockerData", "DPIData"}, *user);
}

void DeviceSettingsViewModel::updateSetting(const QString &name, bool value) {
    if (name == "touchBlockerEnabled")
        touchBlockerRow.change("isEnabled", value);
    else if (name == "leftClick" || name == "rightClick")
        mouseClickRow.change(name, value, [&](Settings &settings) {
            settings[name == "leftClick" ? "rightClick" : "leftClick"] = !value;
        });
    else if (services.tables.deviceSettings.switches().contains(name))
        storeDeviceSetting(name, value);
    else
        logLine("❌ Unknown setting: ", name);
}

void DeviceSettingsViewModel::selectDpi(double place) {
    const int index = int(std::lround(qBound(0.0, place, dpiOptions.size() - 1.0)));
    const bool isStored = dpiRow.change("dpiValue", dpiOptions[index].value);
    if (isStored || !services.constants.currentUserId())
        sliderValue = index;
}

QStringList DeviceSettingsViewModel::dpiLabels() {
    QStringList labels;
    for (const DpiOption &option : dpiOptions)
        labels += option.label;
    return labels;
}

void DeviceSettingsViewModel::storeDeviceSetting(const QString &name, bool value) {
    Settings before;
    const bool isStored = deviceRow.change(name, value, [&](Settings &settings) {
        before = settings;
        if (displayOff.contains(name))
            followDisplayOff(settings, name, value);
        else if (haptics.contains(name))
            followHaptics(settings, name, value);
        else if (colorFilter.contains(name))
            followColorFilter(settings, name, value);
    });
    if (isStored && name == haptics.master && !value)
        lastHapticState = before;
    rememberTimer(deviceRow.values());
}

void DeviceSettingsViewModel::followDisplayOff(Settings &settings, const QString &name, bool value) const {
    if (name != displayOff.master)
        displayOff.setExclusiveOption(settings, name, value);
    else
        value ? displayOff.choose(settings, lastSelectedTimeOption) : displayOff.switchOff(settings);
}

void DeviceSettingsViewModel::followHaptics(Settings &settings, const QString &name, bool value) const {
    if (name != haptics.master)
        return haptics.setOption(settings, name, value);
    for (const QString &detail : haptics.options)
        settings[detail] = value && lastHapticState.value(detail, true);
}

void DeviceSettingsViewModel::normalize(Settings &settings) {
    rememberTimer(settings);
    displayOff.normalize(settings, lastSelectedTimeOption);
    colorFilter.normalize(settings, "grayScale");
}

void DeviceSettingsViewModel::rememberTimer(const Settings &settings) {
    if (const QString timer = displayOff.firstOn(settings); !timer.isEmpty())
        lastSelectedTimeOption = timer;
}
