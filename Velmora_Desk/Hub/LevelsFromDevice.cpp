#include "Hub/LevelsFromDevice.h"

#include "Base/Log.h"
#include "Models/DeviceState.h"

LevelsFromDevice::LevelsFromDevice(const DeviceSync::Needs &given, DeviceSync &sync, MainDisplay &display,
                                   SoundOutput &output)
    : needs(given), display(display), output(output) {
    // Setting a level may take a while. On its way there it passes the main thread, where the user whose it is may be
    // about to come.
    const auto take = [this, &sync](const char *dataType, bool (LevelsFromDevice::*takeLevels)(const Message &)) {
        const auto onWorker = [this, &sync, takeLevels](const Message &message) {
            needs.main.post([this, &sync, takeLevels, message] {
                needs.worker.post([this, &sync, takeLevels, message] {
                    if (!(this->*takeLevels)(message))
                        sync.noteFailure();
                });
            });
            return true;
        };
        sync.onData(dataType, onWorker, true);
    };
    take("BrightnessData", &LevelsFromDevice::takeBrightness);
    take("VolumeData", &LevelsFromDevice::takeVolume);

    needs.hub.onMain("BatteryDetailsData", [this](const Message &message) {
        const auto battery = message.as<BatteryDetailsDataRequest>();
        if (!battery) {
            logLine("JSON decoding error for message: ", message.dataType);
            return;
        }
        batteryLevel = float(battery->batterPercentage) / 100;
        logLine("#####----CentralManager----Battery Percentage Updated: ", batteryLevel.value());
    });
}

// The display gets the brightness of the current user's last item, also when nothing can be stored.
bool LevelsFromDevice::takeBrightness(const Message &message) {
    const auto model = message.read<BrightnessDataModel>();
    if (!model || model->method != "create")
        return true;
    const QList<BrightnessData> &items = model->brightnessData;
    if (!items.isEmpty())
        logLine("device----brightness------ ", items[0].deviceBrightness);
    const auto userId = needs.constants.currentUserId();
    if (!userId) {
        logLine("❌ No current user ID found, cannot set brightness");
        return true;
    }
    const bool isStored = needs.tables.brightness.saveAll(items); // whoever hears of the display's change needs it
    const auto own =
        std::find_if(items.crbegin(), items.crend(), [&](const auto &item) { return item.userId == userId; });
    if (own == items.crend()) {
        logLine("❌ No brightness data found for current user ID: ", *userId);
    } else {
        setDisplayBrightness(display, own->lapBrightness);
        logLine("✅ Applied brightness ", double(own->lapBrightness), "% for current user ID: ", *userId);
    }
    return isStored;
}

// The last item counts, whoever's it is.
bool LevelsFromDevice::takeVolume(const Message &message) {
    const auto model = message.read<VolumeDataModel>();
    if (!model || model->method != "create" || model->volumeData.isEmpty())
        return true;
    setSystemOutputVolume(output, model->volumeData.constLast().lapVolume);
    setSystemOutputMute(output, model->volumeData.constLast().lapMuted);
    return needs.tables.volume.saveAll(model->volumeData);
}
