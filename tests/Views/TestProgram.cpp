/*
 * Brings the whole program up for a test and plays the device's part in the conversation. Nothing
 * happens by itself: the clock is moved by hand, and settle() lets waiting work finish before the
 * next line is sent. startAtHome() chains the other steps, from the first screen through
 * connection and profile to the menu.
 */
#include "Views/TestProgram.h"

// The surroundings have to be the first base, because the services are built from what all() hands
// out.
TestProgram::TestProgram(const QVariantMap &settings) : TestSurroundings(settings), Services(all()) {}

void TestProgram::start() {
    navigation.start([this](ScreenType type) { return makeScreen(type, *this); });
    clock.advance(1s);
}

void TestProgram::connectDevice(const QByteArray &identity) {
    device.plug();
    clock.advance(2s);
    introduceDevice(identity);
}

void TestProgram::introduceDevice(const QByteArray &identity) {
    device.sendLine("AOA_HANDSHAKE_FROM_ANDROID:Ready");
    device.sendLine(R"({"method":"update","dataType":"DeviceIdentity","deviceIdentity":")" + identity + "\"}");
    settle();
}

void TestProgram::reportDeviceData(bool dataAvailable, bool dataSyncDone) {
    settle(); // it answers only once it has met the program
    device.sendLine(
        toLine(DeviceDataModel{"update", "DeviceData", dataAvailable, dataSyncDone, {"D1", "Velmora", "2.0"}}));
    settle();
}

void TestProgram::startAtHome(const QString &profile) {
    start();
    navigation.push(ScreenType::bluetoothScan);
    settle();
    connectDevice();
    profilePush.syncDummyData(profile, [](bool) {});
    settle();
    navigation.replace(ScreenType::sideMenuView);
    stayConnected(2s);
    device.takeWritten();
}

void TestProgram::stayConnected(Clock::Duration duration) {
    // The heartbeat comes before each stretch of time, and the last stretch may be shorter: 5s
    // passes as 2s, 2s and 1s.
    for (constexpr Clock::Duration step = 2s; duration > 0s; duration -= step) {
        device.sendLine("HEARTBEAT_FROM_ANDROID");
        clock.advance(std::min(duration, step));
    }
}
