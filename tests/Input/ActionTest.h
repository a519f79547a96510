#pragma once

#include "Input/ApplicationLauncher.h"
#include "Input/SystemActions.h"
#include "InputTest.h"
#include "State/AppConstants.h"
#include "support/TestDesktopActions.h"
#include "support/TestDisplay.h"
#include "support/TestFiles.h"
#include "support/TestRunningApplications.h"
#include "support/TestSound.h"
#include "support/TestTextFocus.h"

// What everything needs that acts on the desktop for the device: a desktop that writes down what it is asked for.
class ActionTest : public InputTest {
protected:
    // Gives the person an application.
    static void install(const QString &name, const QByteArray &categories = "") {
        installEntry(name, "Name=" + name.toUtf8() + "\nExec=true\nCategories=" + categories);
    }

    // What the desktop was asked for since the last call.
    QStringList asked() { return desktop.take() + std::exchange(running.asked, {}); }

    AppConstants constants;
    TestDesktopActions desktop;
    TestRunningApplications running;
    TestSoundInput microphone;
    TestSoundOutput output;
    TestDisplay display;
    TestTextFocus textFocus;
    SystemActions system{desktop, running, output, display, main, main};
    SlowWorker worker{clock};
    ApplicationLauncher launcher{main, worker, desktop, running, clock};
};
