#pragma once

#include "Models/Record.h"

#include <cmath>

// The brightness and volume that the device and this computer ("lap") keep in step. Levels are whole percents.

// The percent of a level that the desktop gives as 0 to 1.
inline qint64 toPercent(float level) { return std::clamp(std::lround(level * 100), 0L, 100L); }

struct BrightnessData {
    qint64 userId = 0;
    qint64 deviceBrightness = 0;
    bool deviceAutoBrightness = false;
    qint64 lapBrightness = 0;
    bool lapAutoBrightness = false;
    RECORD(BrightnessData, userId, deviceBrightness, deviceAutoBrightness, lapBrightness, lapAutoBrightness)
};

// "BrightnessData", in both directions; the device's is heeded only with the method "create".
struct BrightnessDataModel {
    QString method;
    QString dataType;
    QList<BrightnessData> brightnessData;
    RECORD(BrightnessDataModel, method, dataType, brightnessData)
};

struct VolumeData {
    qint64 userId = 0;
    qint64 lapVolume = 0;
    bool lapMuted = false;
    RECORD(VolumeData, userId, lapVolume, lapMuted)
};

// "VolumeData", in both directions; the device's is heeded only with the method "create".
struct VolumeDataModel {
    QString method;
    QString dataType;
    QList<VolumeData> volumeData;
    RECORD(VolumeDataModel, method, dataType, volumeData)
};

inline VolumeDataModel volumeMessage(qint64 userId, qint64 percent, bool isMuted) {
    return {"create", "VolumeData", {{userId, percent, isMuted}}};
}
