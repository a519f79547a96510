/*
 * Passes the display's brightness to the device on two paths that meet in send. A change of the
 * display goes through reportChange, which drops repeats; a question from the device goes through
 * handleBrightnessCheck, which doesn't compare with the last value. Both need a current user, for
 * whom the table makes the message, and without a message nothing is sent.
 */
#include "Observers/BrightnessObserver.h"

#include "Base/Log.h"
#include "Models/Levels.h"

BrightnessObserver::BrightnessObserver(DataCentralManager &hub, Queue &main, const AppConstants &constants,
                                       MainDisplay &display, BrightnessDBManager &table)
    : hub(hub), constants(constants), display(display), table(table) {
    hub.onMain("Brightness_check", [this](const Message &) { handleBrightnessCheck(); });
    changes = display.changes.add(main, [this] { reportChange(); });
    // lastPercent starts at -1 and percent gives at least 1, so this first call passes the
    // comparison whatever the brightness is.
    reportChange();
}

void BrightnessObserver::reportChange() {
    const qint64 now = percent();
    if (now == lastPercent)
        return;
    lastPercent = now;
    logLine("brightness percent ------ ", now);
    if (const auto userId = constants.currentUserId())
        send(*userId, now);
}

void BrightnessObserver::handleBrightnessCheck() {
    constexpr auto check = "#####-----DataCentralManager----Brightness_check---";
    const auto userId = constants.currentUserId();
    if (!userId)
        return logLine(check, "Skipping: no current user");
    const qint64 now = percent();
    send(*userId, now);
    logLine(check, "responded with lapBrightness=", now);
}

qint64 BrightnessObserver::percent() const { return std::max(qint64(1), toPercent(display.brightness())); }

void BrightnessObserver::send(qint64 userId, qint64 percent) {
    const auto message = table.message(userId, percent);
    if (!message)
        return;
    logLine("value-----device---brightness----------- ", message->brightnessData[0].deviceBrightness);
    const QByteArray text = toLine(*message);
    logLine("Sending rightness JSON:\n", text);
    hub.sendDataToDevice(text);
}
