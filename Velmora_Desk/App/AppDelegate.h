#pragma once

#include "App/GlobalToastManager.h"
#include "App/MainWindow.h"
#include "App/PermissionManager.h"
#include "App/Services.h"

// How the program starts, shows and hides itself, and ends. Closing the window never ends it: it goes on in the
// background until the person quits.
class AppDelegate : public QObject {
    Q_OBJECT

public:
    explicit AppDelegate(Services &services);

    // How it begins depends on what the program was started with.
    void launch(const QStringList &arguments);

    // The program was started again, with these arguments.
    void handleSecondStart(const QStringList &arguments);

    // Ends the program as soon as nothing holds that up.
    void quit() { services.quitting.request(); }

    // Leaves everything in good order. Returns when the device knows.
    void terminate();

private:
    void reopen();
    void setupWindow(bool atLogin, bool takesKeyboard);
    void reportFailedVersion(const QString &version);
    QStringList argumentsForSuccessor() const;
    void enterBackgroundMode(const QString &reason);
    void observePermissionChanges();
    void startAccessibilityServices();

    Services &services;
    PermissionManager permissions;
    GlobalToastManager toasts;
    MainWindow window;
    Timer firstCheck;
    Subscription refusals, untypedDictations, speechFailures, appearanceFailures, openFailures, lockFailures,
        shutDownDoubts;
    bool hasStartedFocusObserver = false;
    bool haveScreensStarted = false;
};
