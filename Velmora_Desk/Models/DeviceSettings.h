#pragma once

#include "Models/Record.h"

// The settings of the device itself, for one user each.

struct DisplayOffSettings {
    bool thirtySec = false;
    bool oneMin = false;
    bool twoMin = false;
    bool fiveMin = false;
    RECORD(DisplayOffSettings, thirtySec, oneMin, twoMin, fiveMin)
};

struct HapticDetails {
    bool keyboardTypeing = false;
    bool dailScrolls = false;
    bool mouseClicks = false;
    bool gyroscopeTrigger = false;
    RECORD(HapticDetails, keyboardTypeing, dailScrolls, mouseClicks, gyroscopeTrigger)
};

struct HapticSettings {
    bool hapticEnable = false;
    HapticDetails hapticDetails;
    RECORD(HapticSettings, hapticEnable, hapticDetails)
};

struct ColorFilterTypes {
    bool grayScale = false;
    bool deuteranopia = false;
    bool tritanopia = false;
    bool protanopia = false;
    RECORD(ColorFilterTypes, grayScale, deuteranopia, tritanopia, protanopia)
};

struct ColorSettings {
    bool colorFilter = false;
    ColorFilterTypes colorFilterTypes;
    RECORD(ColorSettings, colorFilter, colorFilterTypes)
};

struct DeviceSettingsData {
    qint64 userId = 0;
    bool displayAutoOff = false;
    DisplayOffSettings displayOffSettings;
    bool reduceMotion = false;
    HapticSettings hapticSettings;
    ColorSettings colorSettings;
    RECORD(DeviceSettingsData, userId, displayAutoOff, displayOffSettings, reduceMotion, hapticSettings, colorSettings)
};

// "DeviceSettingsData", in both directions.
struct DeviceSettingsDataModel {
    QString method;
    QString dataType;
    QList<DeviceSettingsData> deviceSettingsData;
    RECORD(DeviceSettingsDataModel, method, dataType, deviceSettingsData)
};

// Whether the device ignores touches that seem unintentional.
struct TouchBlockerData {
    qint64 userId = 0;
    bool isEnabled = false;
    RECORD(TouchBlockerData, userId, isEnabled)
};

// "UnintentionalTouchBlockerData", in both directions.
struct TouchBlockerModel {
    QString method;
    QString dataType;
    QList<TouchBlockerData> unintentionalTouchBlockerData;
    RECORD(TouchBlockerModel, method, dataType, unintentionalTouchBlockerData)
};

struct DPIData {
    qint64 userId = 0;
    bool isDpiSettingsEnable = false;
    QString deviceId;
    qint64 dpiValue = 0; // dots per inch
    RECORD(DPIData, userId, isDpiSettingsEnable, deviceId, dpiValue)
};

// "DPIData", in both directions.
struct DpiDataModel {
    QString method;
    QString dataType;
    QList<DPIData> dpiData;
    RECORD(DpiDataModel, method, dataType, dpiData)
};

struct PrimaryMouseClick {
    bool leftClick = false;
    bool rightClick = false;
    RECORD(PrimaryMouseClick, leftClick, rightClick)
};

struct MouseClickData {
    qint64 userId = 0;
    PrimaryMouseClick primaryMouseClick;
    RECORD(MouseClickData, userId, primaryMouseClick)
};

// "MouseClickData", in both directions.
struct MouseClickModel {
    QString method;
    QString dataType;
    QList<MouseClickData> mouseClickData;
    RECORD(MouseClickModel, method, dataType, mouseClickData)
};

struct KeyboardData {
    qint64 userId = 0;
    bool desktopKeyboardOverlay = false;
    RECORD(KeyboardData, userId, desktopKeyboardOverlay)
    bool operator==(const KeyboardData &) const = default;
};

// "KeyboardData", in both directions.
struct KeyboardDataModel {
    QString method;
    QString dataType;
    QList<KeyboardData> keyboardData;
    RECORD(KeyboardDataModel, method, dataType, keyboardData)
    bool operator==(const KeyboardDataModel &) const = default;
};

struct MicData {
    qint64 userId = 0;
    bool speechToText = false;
    bool instantMic = false;
    bool holdToActivateMic = false;
    RECORD(MicData, userId, speechToText, instantMic, holdToActivateMic)
    bool operator==(const MicData &) const = default;
};

// "MicData", in both directions.
struct MicDataModel {
    QString method;
    QString dataType;
    QList<MicData> micData;
    RECORD(MicDataModel, method, dataType, micData)
    bool operator==(const MicDataModel &) const = default;
};
