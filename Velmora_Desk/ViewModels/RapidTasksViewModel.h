#pragma once

#include "Base/Clock.h"
#include "Models/RapidSync.h"
#include "Persistence/DBCentralManager.h"

#include <QObject>

class DefaultRapidTasksManager;
class PersonalizeViewModel;
struct ScreenServices;

// What the screens of the rapid tasks set going and what follows it after a while, also when they are gone by then.
// Main thread only.
class RapidTasksViewModel : public QObject {
    Q_OBJECT

public:
    RapidTasksViewModel(ScreenServices &services, DefaultRapidTasksManager &defaults, PersonalizeViewModel &personalize)
        : services(services), defaults(defaults), personalize(personalize) {}

    // Adds missing default tasks, emits `listReady`, and then gives the device all tasks.
    void prepareList();
    // Adds missing default tasks, and finds out which of the user's applications are installed here.
    void prepareEditor();

    // The task that the person has seen, as it is stored now. None when the device has deleted it, or put another one
    // in its place: that has another name and other steps.
    Found<RapidTask> latest(const RapidTask &seen) const;
    // These are about that one, and return false when nothing has changed.
    bool copyTask(const RapidTask &seen);
    bool deleteTask(const RapidTask &seen);
    // Has `edit` store something about this user's tasks, and tells the device if that has worked.
    bool change(qint64 userId, const std::function<bool()> &edit);

    // A task has been saved: the list is shown in a moment, wherever the person is then.
    void finishSubmission();

    // The current user's id; none, and a console line, without one.
    std::optional<qint64> checkedUserId() const;

Q_SIGNALS:
    void listReady();

private:
    ScreenServices &services;
    DefaultRapidTasksManager &defaults;
    PersonalizeViewModel &personalize;
    Timer loading, returning;
};
