#pragma once

#include "App/Services.h"
#include "Views/TestSurroundings.h"

// The program behind its screens, with all its services, among stand-ins. Those that aren't named below are
// `TestSurroundings::NAME`.
class TestProgram : public TestSurroundings, public Services {
public:
    explicit TestProgram(const QVariantMap &settings = {});

    // Puts the first screen on the stack, and lets it settle.
    void start();

    // Plugs the device in and lets it say who it is.
    void connectDevice(const QByteArray &identity = "D1");
    // Only lets the device say who it is, after it was opened again.
    void introduceDevice(const QByteArray &identity = "D1");

    // The device says what it holds.
    void reportDeviceData(bool dataAvailable, bool dataSyncDone);

    // From nothing to the home screen, with a device that is connected and a first profile with all that belongs to it.
    // What the device has got until then is forgotten.
    void startAtHome(const QString &profile = "Marie");

    // Chooses an item of the menu, and lets its screen appear.
    template <class T>
    T &openMenu(const QString &id) {
        sideMenu.selectMenuItem(id);
        settle();
        return dynamic_cast<T &>(*sideMenu.selectedView());
    }

    // Lets time pass while the device answers the heartbeat; without that the link ends after some seconds.
    void stayConnected(Clock::Duration duration);

    using TestSurroundings::clock;
    using TestSurroundings::desktop;
    using TestSurroundings::input;
    using TestSurroundings::main;
    using TestSurroundings::reachability;
    using TestSurroundings::running;
    using TestSurroundings::sleepAndLock;
    using TestSurroundings::worker;
    UserDBManager &users = tables.users;
};
