#include "Observers/BrightnessObserver.h"

#include "Base/Log.h"
#include "Models/Levels.h"

BrightnessObserver::BrightnessObserver(DataCentralManager &hub, Queue &main, const AppConstants &constants,
                                       MainDisplay &display)
    : hub(hub), constants(constants), display(display) {
    hub.onMain("Brightness_check", [this](const Message &) { handleBrightnessCheck(); });
    changes = display.changes.add(main, [this] { reportChange(); });
    reportChange();
}

void BrightnessObserver::reportChange() {
    const qint64 now = percent();
    if (now == lastPercent)
        return;
    lastPercent = now;
    logLine("brightness percent ------ ", now);
    if (const auto userId = constants.currentUserId()) {
        logLine("value-----device---brightness----------- ", hub.deviceBrightness.load());
        const QByteArray text = message(*userId, now);
        logLine("Sending rightness JSON:\n", text);
        hub.sendDataToDevice(text);
    }
}

void BrightnessObserver::handleBrightnessCheck() {
    constexpr auto check = "#####-----DataCentralManager----Brightness_check---";
    const auto userId = constants.currentUserId();
    if (!userId)
        return logLine(check, "Skipping: no current user");
    const qint64 now = percent();
    hub.sendDataToDevice(message(*userId, now));
    logLine(check, "responded with lapBrightness=", now);
}

qint64 BrightnessObserver::percent() const { return std::max(qint64(1), toPercent(display.brightness())); }

QByteArray BrightnessObserver::message(qint64 userId, qint64 percent) const {
    return toLine(brightnessMessage(userId, hub.deviceBrightness, percent));
}
