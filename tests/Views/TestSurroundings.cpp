/*
 * Points the program's data and settings to a temporary folder and hands its substitutes for the
 * platform to the services. The environment is process-wide, so the destructor puts back the
 * values found at the start.
 */
#include "Views/TestSurroundings.h"

#include "Platform/Files/Places.h"
#include "support/TestFiles.h"

#include <QJsonDocument>

TestSurroundings::TestSurroundings(const QVariantMap &settings) {
    qputenv("XDG_DATA_HOME", folder.filePath("data").toUtf8());
    qputenv("XDG_CONFIG_HOME", folder.filePath("config").toUtf8());
    // The variables must be set by now, since the path of the settings file depends on them.
    writeFile(Places::settingsFile(), QJsonDocument::fromVariant(settings).toJson());
    isElsewhereAtRest = [this] { return bus.isAtRest(); };
}

TestSurroundings::~TestSurroundings() {
    // The function set by the constructor refers to this object's bus and must not outlive it.
    isElsewhereAtRest = [] { return true; };
    qputenv("XDG_DATA_HOME", dataHome);
    qputenv("XDG_CONFIG_HOME", configHome);
}

Surroundings TestSurroundings::all() {
    return {
        .clock = clock,
        .main = main,
        .worker = worker,
        .soundOutput = soundOutput,
        .soundInput = soundInput,
        .display = display,
        .clipboard = clipboard,
        .players = players,
        .desktop = desktop,
        .input = input,
        .running = running,
        .pointer = pointer,
        .textFocus = textFocus,
        .idleTime = idleTime,
        .extraButtons = extraButtons,
        .wheel = nullptr,
        .reachability = reachability,
        .web = web,
        .secrets = secrets,
        .taskList = taskList,
        .permissions = permissions,
        .sleepAndLock = sleepAndLock,
    };
}
