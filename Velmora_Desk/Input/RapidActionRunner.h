#pragma once

#include "Input/ApplicationLauncher.h"
#include "Input/SystemActions.h"
#include "Models/RapidTasks.h"

// Carries out the steps of a rapid task.
class RapidActionRunner {
public:
    RapidActionRunner(SlowWorker &worker, ApplicationLauncher &launcher, SystemActions &system, Keyboard &input,
                      DesktopActions &desktop)
        : worker(worker), launcher(launcher), system(system), input(input), desktop(desktop) {}

    // From any thread; returns at once. Tasks run one after another, their steps in the order of their positions.
    void runRapidActions(const QList<RapidActionSequenceModel> &actions);

private:
    // What a step needs to know of those before it.
    struct Run {
        bool capNextDelay = false; // something was opened, which took its time already
        bool lastAppIsBrowser = false;
        QString lastApplicationName;
        QString lastURL;
    };

    void run(QList<RapidActionSequenceModel> actions);
    void runAction(const RapidActionSequenceModel &action, Run &run);
    void openApplication(const QString &name, Run &run);
    void enterText(const QString &text, Run &run);
    void openInNewTab(const QString &text, Run &run);
    void wait(const QString &seconds, Run &run);
    bool pressTabs(const QString &actionName, const QString &lastURL);
    // False when the program ends.
    bool paste(const QString &text);

    SlowWorker &worker;
    ApplicationLauncher &launcher;
    SystemActions &system;
    Keyboard &input;
    DesktopActions &desktop;
};

// Puts the steps in the order in which they run.
void sortByPosition(QList<RapidActionSequenceModel> &actions);

// How often a step of this name presses Tab, if that is what it does: "Tab (x3)".
std::optional<int> parseTabRepeatCount(const QString &actionName);

// The same for the steps that lead to a place on a web page by Tab alone, which depends on the page.
std::optional<int> guidedTabCount(const QString &actionName, const QString &lastURL);
