#pragma once

#include "Base/Clock.h"
#include "Base/SerialQueue.h"
#include "Platform/Session/Permissions.h"
#include "State/Preferences.h"

#include <QObject>

// Whether the desktop lets the program work, and keeps asking until it does. Main thread only.
class PermissionManager : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool hasEnoughInput READ hasEnoughInput NOTIFY changed)
    Q_PROPERTY(bool hasAutomation READ hasAutomation NOTIFY changed)
    Q_PROPERTY(bool lacksBus READ lacksBus NOTIFY changed)
    Q_PROPERTY(bool hasCompletedInitialCheck READ hasCompletedInitialCheck NOTIFY changed)
    Q_PROPERTY(bool isWayland READ isWayland CONSTANT)
    Q_PROPERTY(bool canAskForInput READ canAskForInput NOTIFY changed)
    Q_PROPERTY(bool asksEveryTime READ asksEveryTime NOTIFY changed)

public:
    PermissionManager(Permissions &permissions, Preferences &preferences, Clock &clock, Queue &main);

    // Input can be posted and seen in every program.
    bool hasAccessibility() const { return accessibility; }
    // The same, or the person has chosen to go on with what a Wayland session allows.
    bool hasEnoughInput() const;
    // Other programs can be asked to do things.
    bool hasAutomation() const { return automation; }
    // They can't, as long as the session has no message bus.
    bool lacksBus() const { return isBusMissing; }
    // The first answer about the above has come; until then nothing is known.
    bool hasCompletedInitialCheck() const { return initialCheckDone; }
    bool isWayland() const { return permissions.isWayland(); }
    // The desktop itself can ask the person for input, and does so at every login.
    bool canAskForInput() const { return question != Permissions::Question::Never; }
    bool asksEveryTime() const { return question == Permissions::Question::EveryTime; }
    bool isComplete() const { return initialCheckDone && hasEnoughInput() && automation; }

    // Asks once, and takes any answer. Does nothing when the first answer is there.
    void check();

    // The person opens the window again: if they once went on without input, they may think otherwise now.
    void offerInput();

    // Asks until there is an answer: at login the desktop may not be ready yet.
    void scheduleLoginCheck();

    // The person has asked for the settings of the permission with this name.
    Q_INVOKABLE void openSettings(const QString &name);

    // Has the desktop ask for input.
    Q_INVOKABLE void askForInput() { permissions.askForInput(); }
    // The person is not asked again, until they open the window anew where the desktop can ask.
    Q_INVOKABLE void goOnInWayland();

Q_SIGNALS:
    void changed();
    void settingsRequested();

private:
    void ask(std::function<void(Permissions::Automation)> take);
    void askAtLogin();
    void poll();
    void settleOn(Permissions::Automation::Answer answer);

    Permissions &permissions;
    Preferences &preferences;
    Clock &clock;
    Queue &main;
    bool accessibility;
    bool automation = false;
    bool isBusMissing = false;
    Permissions::Question question = Permissions::Question::Never;
    bool isOffered = false; // input, anew; who leaves that open goes on as before at the next login
    bool initialCheckDone = false;
    bool asking = false;
    int loginAttempts = 0;
    int polls = 0;
    Timer polling;
    Timer loginCheck;
    SerialQueue worker;
};
