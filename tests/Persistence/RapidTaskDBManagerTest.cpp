#include "Persistence/RapidTaskDBManager.h"
#include "Persistence/CategoryActionDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

#include <QSet>

class RapidTaskDBManagerTest : public testing::Test {
protected:
    static CategoryCreateModel task(const QString &name, qint64 id = 0, qint64 tag = 1) {
        return {.id = id, .userId = 1, .rapidTask = name, .categoryId = tag};
    }

    static QList<SelectedAction> steps(const QStringList &texts) {
        QList<SelectedAction> result;
        for (const QString &text : texts)
            result +=
                SelectedAction{.action = {.PositionId = result.size(), .ActionType = "Text", .ActionShortcut = text}};
        return result;
    }

    QStringList names(qint64 tag = 0) {
        QStringList result;
        for (const CategoryCreateModel &task : stored.fetchCategories(1, tag))
            result += task.rapidTask;
        return result;
    }

    QStringList textsOf(qint64 id) {
        QStringList result;
        for (const RapidActionSequenceModel &action : stored.fetchActions(1, id))
            result += action.ActionShortcut;
        return result;
    }

    // From now on no step with this text can be stored.
    void refuse(const QByteArray &text) {
        ASSERT_TRUE(db.run("CREATE TRIGGER refuse BEFORE INSERT ON actions WHEN NEW.ActionShortcut = '" + text +
                           "' BEGIN SELECT RAISE(ABORT, 'refused'); END;"));
    }

    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
    RapidTaskDBManager tasks{db};
    CategoryActionDBManager stored{db};
};

TEST_F(RapidTaskDBManagerTest, KeepsAGivenIdAndChoosesOneOtherwise) {
    EXPECT_EQ(tasks.insertRapidTask(task("Given", 7), steps({"a", "b"})), 7);
    EXPECT_EQ(tasks.insertRapidTask(task("Chosen"), steps({"c"})), 8);
    EXPECT_FALSE(tasks.insertRapidTask(task("Again", 7), steps({"d"})));

    const auto actions = stored.fetchActions(1, 7);
    ASSERT_EQ(actions.size(), 2);
    EXPECT_EQ(actions[1].ActionType, RapidSection::texts);
    EXPECT_EQ(actions[1].ActionShortcut, "b");
    EXPECT_EQ(actions[1].PositionId, 1);
    EXPECT_EQ(actions[1].RapidId, 7);
    EXPECT_FALSE(actions[1].ActionId);
    EXPECT_FALSE(stored.fetchCategoryById(7, 2));
}

TEST_F(RapidTaskDBManagerTest, StoresATaskWithAllItsStepsOrNotAtAll) {
    refuse("secret");
    log.take();
    EXPECT_FALSE(tasks.insertRapidTask(task("Broken"), steps({"a", "secret"})));
    EXPECT_EQ(log.take(), QList<QByteArray>({"❌ Failed to insert action: refused"}));
    EXPECT_TRUE(names().isEmpty());
    EXPECT_TRUE(textsOf(1).isEmpty());
}

TEST_F(RapidTaskDBManagerTest, ReplacesAllTasksOrNone) {
    tasks.insertRapidTask(task("Old", 1), steps({"a"}));
    refuse("secret");
    EXPECT_FALSE(tasks.replaceAll({{task("First", 5), {}}, {task("Last", 6), steps({"secret"})}}));
    EXPECT_EQ(names(), QStringList({"Old"}));
    EXPECT_TRUE(tasks.replaceAll({{task("New"), {}}, {task("First", 5), steps({"b"})}}));
    EXPECT_EQ(names(), QStringList({"First", "New"}));
    EXPECT_TRUE(textsOf(1).isEmpty());
}

TEST_F(RapidTaskDBManagerTest, HidesOnlyATaskThatRepeatsTagNameAndSteps) {
    for (const char *name : {"Focus", " focus ", "Fócus"})
        tasks.insertRapidTask(task(name, 0, 2), steps({"a", "b"}));
    tasks.insertRapidTask(task("FOCUS", 0, 2), steps({"b", "a"}));
    tasks.insertRapidTask(task("Focus", 0, 3), steps({"a", "b"}));
    EXPECT_EQ(names(2), QStringList({"Focus", "FOCUS"}));
    EXPECT_EQ(names(), QStringList({"Focus", "FOCUS", "Focus"}));
}

TEST_F(RapidTaskDBManagerTest, GivesACopyNoNameThatReadsLikeAnother) {
    tasks.insertRapidTask(task("Focus"), steps({"a"}));
    tasks.insertRapidTask(task("fócus (copy1)"), steps({"a"}));
    ASSERT_TRUE(stored.duplicateCategory(task("Focus", 1), 1));
    EXPECT_EQ(names().last(), "Focus (Copy2)");
}

TEST_F(RapidTaskDBManagerTest, CopiesATaskUnderTheNextFreeName) {
    tasks.insertRapidTask(task("Focus"), steps({"a", "b"}));
    ASSERT_TRUE(stored.duplicateCategory(task("Focus", 1), 1));
    ASSERT_TRUE(stored.duplicateCategory(task("Focus (Copy1)", 2), 1));
    ASSERT_TRUE(stored.duplicateCategory(task("Other (Copy7)", 1), 1));
    EXPECT_EQ(names(), QStringList({"Focus", "Focus (Copy1)", "Focus (Copy2)", "Other (Copy1)"}));
    EXPECT_EQ(textsOf(3), QStringList({"a", "b"}));

    QSet<QUuid> ids;
    for (qint64 id = 1; id <= 4; ++id) {
        for (const RapidActionSequenceModel &action : stored.fetchActions(1, id))
            ids += *action.Id;
    }
    EXPECT_EQ(ids.size(), 8);

    refuse("b");
    EXPECT_FALSE(stored.duplicateCategory(task("Focus", 1), 1));
    EXPECT_FALSE(stored.duplicateCategory(task("Gone", 100), 1));
    EXPECT_EQ(names().size(), 4);
}

TEST_F(RapidTaskDBManagerTest, ChangesATaskWholeOrNotAtAll) {
    tasks.insertRapidTask(task("Focus"), steps({"a", "b"}));
    EXPECT_TRUE(stored.updateCategory(task("Work", 1, 4), steps({"c"})));
    EXPECT_EQ(names(4), QStringList({"Work"}));
    EXPECT_EQ(textsOf(1), QStringList({"c"}));

    refuse("d");
    EXPECT_FALSE(stored.updateCategory(task("Broken", 1), steps({"e", "d"})));
    EXPECT_FALSE(stored.updateCategory(task("Gone", 2), steps({"e"})));
    EXPECT_EQ(names(), QStringList({"Work"}));
    EXPECT_EQ(textsOf(1), QStringList({"c"}));
    EXPECT_TRUE(textsOf(2).isEmpty());
}

TEST_F(RapidTaskDBManagerTest, DeletesATasksStepsWithIt) {
    tasks.insertRapidTask(task("Focus"), steps({"a"}));
    tasks.insertRapidTask(task("Work"), steps({"b"}));
    EXPECT_TRUE(stored.deleteCategory(1, 2)); // another user's
    EXPECT_EQ(textsOf(1), QStringList({"a"}));
    EXPECT_TRUE(stored.deleteCategory(1, 1));
    EXPECT_TRUE(textsOf(1).isEmpty());
    EXPECT_EQ(textsOf(2), QStringList({"b"}));
}

TEST_F(RapidTaskDBManagerTest, GivesAUserAllReadyMadeTasksOrNone) {
    refuse("63+63"); // in the fifth
    EXPECT_FALSE(tasks.insertDefaultTasks(1));
    EXPECT_EQ(names(), QStringList());
    EXPECT_EQ(tasks.hasHadTasks(1), false);
    ASSERT_TRUE(db.run("DROP TRIGGER refuse;"));
    EXPECT_TRUE(tasks.insertDefaultTasks(1));
    EXPECT_EQ(names(), QStringList({"Instant Voice Search", "Activate Google AI Mode", "Dictate to Gemini",
                                    "Dictate to ChatGPT", "Quick Voice Note", "Social Media"}));
    EXPECT_EQ(textsOf(5), QStringList({"TextEdit", "0.5", "63+63"}));
}
