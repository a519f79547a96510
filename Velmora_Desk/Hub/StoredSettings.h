#pragma once

#include "Hub/DeviceSync.h"
#include "Platform/Sound/SoundOutput.h"
#include "Platform/Windows/MainDisplay.h"

#include <QProperty>

// Stores what the device sends of the user's settings. Levels are also set on this computer.
class StoredSettings : public QObject {
    Q_OBJECT

public:
    StoredSettings(const DeviceSync::Needs &needs, DeviceSync &sync, MainDisplay &display, SoundOutput &output,
                   Queue &worker);

    // Of the device, 0 to 1. Main thread only.
    QProperty<float> batteryLevel{0};

Q_SIGNALS:
    // On the main thread.
    void calendarTasksReceived(const QList<TaskDetail> &tasks);
    // Something that the device has sent in step could not be stored, and now it could: the device has to send
    // everything again.
    void missedDataCanCome();

private:
    // Each says whether the levels could be stored.
    bool storeBrightness(const Message &message);
    bool saveAndApply(const QList<BrightnessData> &items);
    bool storeVolume(const Message &message);
    void lookForRoom();

    const DeviceSync::Needs needs;
    DeviceSync &sync;
    MainDisplay &display;
    SoundOutput &output;
    Queue &worker;
    Timer nextLook; // for room; on `worker`
};
