#include "ViewModels/Profiles/DeviceReset.h"

#include "Base/Log.h"

namespace {

constexpr auto pauseBeforeMessage = 500ms, pauseBeforeSetup = 1000ms;
// How long the reset waits while a picture or a recording holds up its message to the device.
constexpr auto longestWait = 3s;
constexpr auto lookAgainAfter = 100ms;

} // namespace

void DeviceReset::factoryReset() {
    start({"📤 Sending Reset JSON: ", 0ms, [] {}});
}

void DeviceReset::resetAfterLastProfile() {
    logLine("🔄 Starting complete device + application reset");
    start({"📤 Sending DeviceResetData: ", 500ms, [this] {
               services.link.requestServerStart("deviceReset");
               profileSetup = services.clock.after(pauseBeforeSetup, services.main, [this] { openProfileSetup(); });
           }});
}

void DeviceReset::start(Plan newPlan) {
    if (plan)
        return;
    plan = std::move(newPlan);
    nextStep = services.clock.after(pauseBeforeMessage, services.main, [this] { sendDeviceResetData(); });
}

void DeviceReset::sendDeviceResetData() {
    services.tables.unsent.deleteAll(); // would fill the empty device again, a profile made just now above all
    const QByteArray text = toLine(DeviceResetModel{"create", "DeviceResetData", true});
    logLine(plan->sendingLine, text);
    services.hub.sendDataToDevice(text);
    awaitDeparture(services.clock.elapsed() + longestWait);
}

void DeviceReset::awaitDeparture(Clock::Duration deadline) {
    if (services.hub.isHoldingMessages() && services.clock.elapsed() < deadline) {
        nextStep = services.clock.after(lookAgainAfter, services.main, [=, this] { awaitDeparture(deadline); });
        return;
    }
    services.hub.sendHeldMessages();
    nextStep = services.clock.after(plan->pauseAfterMessage, services.main, [this] { closeLink(); });
}

// The link is closed before the tables are emptied: what the device still sends would fill them again.
void DeviceReset::closeLink() {
    services.constants.isRecoveringToBluetoothScanAfterDisconnect = false;
    services.constants.sleepMode = false;
    services.link.resetConnection([this] { resetLocalData(); });
}

void DeviceReset::resetLocalData() {
    services.constants.setCurrentUser(std::nullopt);
    services.constants.editUser.reset();
    logLine(services.sync.resetAllTables() ? "✅ Device + application reset completed"
                                           : "❌ The tables could not be reset");
    std::exchange(plan, std::nullopt)->done();
}

// Asks for a name only once the device has reported that it is empty: that report deletes any profile made before. If
// the device takes longer, the screen that looks for devices asks for the name.
void DeviceReset::openProfileSetup() {
    if (services.sync.syncPhase() == DeviceSyncPhase::newDevice)
        services.navigation.push(ScreenType::onBoardIndicator);
}
