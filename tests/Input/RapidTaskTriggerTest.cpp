/*
 * Checks which stored rapid task a device's message starts, and what is reported when a task can't
 * run. The fixture fills a database with tasks of two users before any message arrives. A test
 * then sends a name, a rapid id and a category id, and compares the keys pressed. The stored tasks
 * with steps have different shortcuts, so the keys tell which task was chosen.
 */
#include "Input/RapidTaskTrigger.h"
#include "ActionTest.h"
#include "Persistence/RapidTaskDBManager.h"
#include "Persistence/UserDBManager.h"
#include "support/TestDatabase.h"

class RapidTaskTriggerTest : public ActionTest {
protected:
    RapidTaskTriggerTest() {
        constants.setCurrentUser(UserModel{.id = 1});
        // Three tasks share a name but for its case, and this first one has no steps, so a search
        // by name alone has to pass over it to reach task 2.
        store({.id = 1, .userId = 1, .rapidTask = "Focus", .categoryId = 1}, {});
        store({.id = 2, .userId = 1, .rapidTask = "Focus", .categoryId = 2}, "2");
        store({.id = 3, .userId = 1, .rapidTask = "focus", .categoryId = 3}, "3");
        store({.id = 4, .userId = 1, .rapidTask = "Café", .categoryId = 3}, "4");
        store({.id = 5, .userId = 2, .rapidTask = "Other", .categoryId = 5}, "5");
        store({.id = 6, .userId = 1, .rapidTask = "Broken", .categoryId = 4}, "no shortcut");
        // Drops what storing the tasks may have logged, so that a test reads only lines of its
        // own.
        log.take();
    }

    // A task whose one step presses `keys`; without keys, one without steps.
    void store(const CategoryCreateModel &category, const QString &keys) {
        QList<SelectedAction> actions;
        if (!keys.isEmpty())
            actions += {.action = {.ActionType = RapidSection::macros, .ActionName = "Press", .ActionShortcut = keys}};
        rapidTasks.insertRapidTask(category, actions);
    }

    QString after(const QByteArray &name, int rapidId, int categoryId, const QByteArray &method = "open") {
        receive(R"({"method":")" + method + R"(","dataType":"RapidTriggerData","rapidTriggerData":{"rapidName":")" +
                name + R"(","rapidId":)" + QByteArray::number(rapidId) + R"(,"categoryId":)" +
                QByteArray::number(categoryId) + "}}");
        return input.take();
    }

    TestDatabase file;
    DBCentralManager db{file.path};
    UserDBManager users{db};
    RapidTaskDBManager rapidTasks{db};
    CategoryActionDBManager tasks{db};
    RapidActionRunner runner{worker, launcher, system, input, textFocus};
    RapidTaskTrigger trigger{hub, constants, tasks, launcher, runner, worker, main};
};

TEST_F(RapidTaskTriggerTest, RunsTheTaskThatIsMeant) {
    EXPECT_EQ(after(" FOCUS ", 0, 0), "+2: -2:") << "the first of the name that has steps";
    EXPECT_EQ(after("focus", 3, 0), "+3: -3:");
    EXPECT_EQ(after("focus", 0, 3), "+3: -3:");
    // The name outranks both ids: 2 and 2 point to task 2, yet task 4 runs. Its accent doesn't
    // matter either.
    EXPECT_EQ(after("cafe", 2, 2), "+4: -4:");
    // When no task has the name, the rapid id decides; without a rapid id, the category does,
    // provided that a single task has it.
    EXPECT_EQ(after("gone", 4, 0), "+4: -4:");
    EXPECT_EQ(after("gone", 0, 2), "+2: -2:");
    EXPECT_EQ(after("gone", 0, 3), "") << "two tasks have this category";
    EXPECT_EQ(after("Other", 5, 5), "") << "another user's";
    EXPECT_EQ(after("focus", 0, 0, "create"), "");
}

TEST_F(RapidTaskTriggerTest, SaysWhyATaskIsNotRun) {
    QStringList messages;
    QObject::connect(&trigger, &RapidTaskTrigger::validationFailed,
                     [&](const QString &message) { messages += message; });
    // The stored shortcut "no shortcut" can't be pressed, so the task stops with one message to
    // the user and no key.
    EXPECT_EQ(after("Broken", 0, 0), "");
    EXPECT_EQ(messages, QStringList("Rapid task stopped: 'Press' is not available on this Mac."));
    for (const QByteArray &line : log.take())
        EXPECT_FALSE(line.contains("Press")) << "the person's own name for the step";
}
