#pragma once

#include "Base/Clock.h"

#include <QObject>

class DefaultRapidTasksManager;
class PersonalizeViewModel;
struct CategoryCreateModel;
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

    // `task` is as the person has seen it: the device may have replaced it since. These return false when nothing has
    // changed.
    bool copyTask(const CategoryCreateModel &task);
    bool deleteTask(const CategoryCreateModel &task);
    bool isStored(const CategoryCreateModel &task) const;
    // Has `edit` store something about the user's tasks, and tells the device if that has worked.
    bool change(const std::function<bool(qint64 userId)> &edit);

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
