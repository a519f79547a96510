#include "ViewModels/Profiles/DeviceReset.h"

#include "Base/Log.h"

namespace {

constexpr auto pauseBeforeMessage = 500ms, pauseBeforeSetup = 1000ms;
// While a picture or a recording holds the message up.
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

// The link goes first: what the device still says would fill the tables again.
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

// A profile that is made before the device has said that it is empty is forgotten when it does. A device that is slower
// is waited for by the screen that looks for it, which then asks for the name itself.
void DeviceReset::openProfileSetup() {
    if (services.sync.syncPhase() == DeviceSyncPhase::newDevice)
        services.navigation.push(ScreenType::onBoardIndicator);
}
