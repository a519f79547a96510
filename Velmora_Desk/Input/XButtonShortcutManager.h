#pragma once

#include "Input/AppSwitcher.h"
#include "Persistence/NavigationsDBManager.h"
#include "Platform/Input/ExtraButtons.h"
#include "Platform/Programs/DesktopActions.h"
#include "Platform/Session/Permissions.h"
#include "Platform/Sound/SoundOutput.h"
#include "State/AppConstants.h"

// Gives the two buttons at the side of any mouse, X1 and X2, the pair of actions that the person has chosen in the
// settings of the hyper key.
class XButtonShortcutManager : public QObject {
public:
    // `worker` is where an action may wait for the desktop.
    XButtonShortcutManager(const AppConstants &constants, NavigationsDBManager &navigations, Permissions &permissions,
                           ExtraButtons &buttons, InputEvents &input, DesktopActions &desktop, SoundOutput &output,
                           Clock &clock, Queue &main, Queue &worker);
    ~XButtonShortcutManager() override { stop(); }

    // Takes the buttons or gives them back, as the settings say. Call it when these have changed, from any thread.
    void ensureRunning();

private:
    Settings settings() const;
    void start();
    void stop();
    void handleButtonDown(int button);
    void handleButtonUp(int button);

    const AppConstants &constants;
    NavigationsDBManager &navigations;
    Permissions &permissions;
    ExtraButtons &buttons;
    InputEvents &input;
    DesktopActions &desktop;
    SoundOutput &output;
    Queue &main;
    Queue &worker;

    AppSwitcher switcher;
    bool isRunning = false;
};

// Presses a combination such as "cmd+shift+z".
void postKeyComboText(InputEvents &input, const QString &text);
