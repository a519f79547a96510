#pragma once

#include "Base/Clock.h"

#include <QObject>

class DefaultRapidTasksManager;
class PersonalizeViewModel;
class SettingsPush;
struct CategoryCreateModel;
struct ScreenServices;

// What the screens of the rapid tasks set going and what follows it after a while, also when they are gone by then.
// Main thread only.
class RapidTasksViewModel : public QObject {
    Q_OBJECT

public:
    RapidTasksViewModel(ScreenServices &services, DefaultRapidTasksManager &defaults, SettingsPush &push,
                        PersonalizeViewModel &personalize)
        : services(services), defaults(defaults), push(push), personalize(personalize) {}

    // Makes sure of the default tasks, says `listReady`, and then gives the device all tasks.
    void prepareList();
    // Makes sure of the default tasks, and looks which of the user's applications are here.
    void prepareEditor();

    // The device hears of both. False when nothing has changed.
    bool copyTask(const CategoryCreateModel &task);
    bool deleteTask(qint64 taskId);

    // A task has been saved: the list is shown in a moment, wherever the person is then.
    void finishSubmission();

    // The current user's id; none, and a console line, without one.
    std::optional<qint64> checkedUserId() const;

Q_SIGNALS:
    void listReady();

private:
    void sendRapidData(Clock::Duration delay);

    ScreenServices &services;
    DefaultRapidTasksManager &defaults;
    SettingsPush &push;
    PersonalizeViewModel &personalize;
    Timer loading, sending, layout, returning;
};
