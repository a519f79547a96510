/*
 * Turns each request to the desktop into a short phrase in a list, without any other effect. All
 * of them go through note(), which first calls `whenAsked`, then stores the phrase and answers
 * with `error`. take() hands over the list and empties it, so a test sees just what came since its
 * last call. The list has a mutex, since requests may come from other threads than the test's.
 */
#pragma once

#include "Platform/Programs/DesktopActions.h"

#include <QStringList>

#include <mutex>

// Writes down what the desktop is asked for, and fails with `error` when it is set.
class TestDesktopActions : public DesktopActions {
public:
    QStringList take() {
        const std::lock_guard lock(mutex);
        return std::exchange(asked, {});
    }
    QString error;
    qint64 processGroup = 0;                                                       // of what is launched
    std::function<void(const QString &action)> whenAsked = [](const QString &) {}; // on the thread that asks

    QString lockScreen() override { return note("lock"); }
    QString sleep() override { return note("sleep"); }
    QString shutDown() override { return note("shut down"); }
    QString setDarkAppearance(bool dark) override { return note(dark ? "dark" : "light"); }
    QString setWiFi(bool on) override { return note(on ? "wifi on" : "wifi off"); }
    QString showDesktop() override { return note("show desktop"); }
    QString minimizeFrontWindow() override { return note("minimize"); }
    QString toggleFullScreen() override { return note("full screen"); }
    QString snapFrontWindow(bool right) override { return note(right ? "snap right" : "snap left"); }
    QString openTaskManager() override { return note("task manager"); }
    QString takeScreenshot(bool ofArea, bool toClipboard) override {
        // With both set, this gives "screenshot of area to clipboard".
        return note(QString("screenshot") + (ofArea ? " of area" : "") + (toClipboard ? " to clipboard" : ""));
    }
    Launch launch(const InstalledApplication &application, const QUrl &address) override {
        const QString with = address.isEmpty() ? QString() : " with " + address.toString();
        return {note("launch " + application.name + with), processGroup};
    }
    QString open(const QUrl &url) override { return note("open " + url.toString()); }
    QString openSystemSettings() override { return note("settings"); }
    QString openBluetoothSettings() override { return note("bluetooth"); }
    QString openNetworkSettings() override { return note("network"); }
    QString sendMediaCommand(MediaCommand command) override { return note("media " + QString::number(int(command))); }

private:
    // `whenAsked` runs before the lock is taken, so it may call take() itself, which would
    // deadlock otherwise. The phrase isn't in the list yet at that moment.
    QString note(const QString &action) {
        whenAsked(action);
        const std::lock_guard lock(mutex);
        asked += action;
        return error;
    }

    std::mutex mutex;
    QStringList asked;
};
