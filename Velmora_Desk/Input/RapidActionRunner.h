#pragma once

#include "Input/ApplicationLauncher.h"
#include "Input/SystemActions.h"
#include "Models/RapidTasks.h"
#include "Platform/Windows/TextFocus.h"

// Carries out the steps of a rapid task.
class RapidActionRunner {
public:
    RapidActionRunner(SlowWorker &worker, ApplicationLauncher &launcher, SystemActions &system, Keyboard &input,
                      TextFocus &textFocus)
        : worker(worker), launcher(launcher), system(system), input(input), textFocus(textFocus) {}

    // From any thread; returns at once. Tasks run one after another, their steps in the order of their positions. A
    // task whose keys would go to another program than is meant ends there, and `stopped` hears why.
    void runRapidActions(
        const QList<RapidActionSequenceModel> &actions,
        std::function<void(const QString &message)> stopped = [](const QString &) {});

private:
    // What a step needs to know of those before it: above all, whether the program in front has done what it was given.
    struct Run {
        // What was opened last, an application or a link. None once a shortcut may have led elsewhere.
        std::optional<ApplicationLauncher::Opening> opening;
        std::optional<RunningApplication> application; // which that has brought to the front; none before
        bool takesKeys = false;                        // it has shown that it is through with its start
        QString applicationGone;                       // what to say when it isn't in front
        bool hasBegun = false;                         // something was opened or pressed
        QString problem;                               // why it has stopped before its end
        bool capNextDelay = false; // opening something has taken time already, so the next delay is cut short
        bool pastesLater = false;  // what was copied before the task's texts is still needed
        std::optional<InstalledApplication> browser; // the application opened last, if it is one
        QString lastURL;
    };

    QString run(QList<RapidActionSequenceModel> actions);
    void runAction(const RapidActionSequenceModel &action, Run &run);
    void openApplication(const QString &name, const RapidActionSequenceModel &action, Run &run);
    void openLink(const QUrl &link, const RapidActionSequenceModel &action, Run &run);
    void wait(const QString &seconds, Run &run);
    bool pressTabs(const QString &actionName, const QString &lastURL);
    void paste(const QString &text, Run &run);
    bool awaitKeys();

    bool opensPage(const Run &run) const { return run.opening && !run.opening->address.isEmpty(); }
    void awaitOpening(Run &run, bool needsWindow = false);
    void goToWindow(Run &run);
    void awaitStart(Run &run);
    void passStartDialog(const Run &run);
    bool awaitField(Run &run);
    QString obstacle(const Run &run, bool isForDesktop = false) const;

    SlowWorker &worker;
    ApplicationLauncher &launcher;
    SystemActions &system;
    Keyboard &input;
    TextFocus &textFocus;
};

// Puts the steps in the order in which they run.
void sortByPosition(QList<RapidActionSequenceModel> &actions);

// How often a step of this name presses Tab, if that is what it does: "Tab (x3)".
std::optional<int> parseTabRepeatCount(const QString &actionName);

// The same for the steps that lead to a place on a web page by Tab alone, which depends on the page.
std::optional<int> guidedTabCount(const QString &actionName, const QString &lastURL);
