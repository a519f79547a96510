#include "Views/RapidTasks/RapidTasksTest.h"
#include "Views/TestWindow.h"

#include <QTest>

using RapidTaskListScreenTest = RapidTasksTest;
using Counts = QList<qsizetype>;

TEST_F(RapidTaskListScreenTest, SeedsAndThenSendsAlsoWhenItHasBeenLeft) {
    forgetTasks();
    EXPECT_TRUE(openMenu<RapidTaskListScreen>("Rapid Tasks").isLoading);
    sideMenu.selectMenuItem("Home");
    clock.advance(199ms);
    EXPECT_EQ(takeSentCounts(), Counts());
    clock.advance(1ms);
    EXPECT_EQ(takeSentCounts(), Counts{6});

    tables.rapidTasks.deleteAll();
    auto &list = openMenu<RapidTaskListScreen>("Rapid Tasks");
    clock.advance(300ms);
    EXPECT_FALSE(list.isLoading);
    EXPECT_EQ(takeSentCounts(), Counts{0}) << "defaults that were deleted stay so";
}

TEST_F(RapidTaskListScreenTest, MakesUpForDefaultTasksThatCouldNotBeStored) {
    forgetTasks();
    refuse("INSERT ON categories WHEN NEW.RapidTask = 'Quick Voice Note'");
    EXPECT_EQ(openList().visibleTasks.rowCount(), 0);
    db.run("DROP TRIGGER refuse;");
    EXPECT_EQ(openList().visibleTasks.rowCount(), 6);
}

TEST_F(RapidTaskListScreenTest, SendsNothingWhenTheTasksCannotBeRead) {
    makeStepsUnreadable();
    openMenu<RapidTaskListScreen>("Rapid Tasks");
    stayConnected(1s);
    EXPECT_EQ(takeSentCounts(), Counts());
}

TEST_F(RapidTaskListScreenTest, NeitherSeedsNorSendsUntilASyncHasEnded) {
    const UserModel user = *constants.currentUser();
    reportDeviceData(true, false);
    device.sendLine(toLine(UserBTModel{"create", "UserData", {user}}));
    auto &list = openMenu<RapidTaskListScreen>("Rapid Tasks");
    stayConnected(1s);
    EXPECT_EQ(list.visibleTasks.rowCount(), 0);
    EXPECT_FALSE(device.takeWritten().contains("Data\""));

    const RapidData own = toRapidData({.id = 3, .userId = userId(), .rapidTask = "Own", .categoryId = 2}, {});
    device.sendLine(toLine(RapidDataSyncModel{"create", "RapidData", {own}}));
    reportDeviceData(true, true);
    stayConnected(1s);
    EXPECT_EQ(namesIn(list.visibleTasks), QStringList("Own")) << "the ready-made ones are the device's to keep";
    EXPECT_EQ(takeSentCounts(), Counts{1});
}

TEST_F(RapidTaskListScreenTest, FiltersByTagAndByName) {
    store("Focus", 5, {step(RapidSection::macros, "36"), step(RapidSection::texts, "Gemini")});
    store("Refocus", 2, {});
    RapidTaskListScreen &list = openList();
    list.searchText = "FOC";
    EXPECT_EQ(namesIn(list.visibleTasks), QStringList({"Focus", "Refocus"}));
    EXPECT_EQ(list.visibleTasks.all()[0]["summary"], "36 → Gemini");
    list.selectCategoryChip(2);
    EXPECT_EQ(namesIn(list.visibleTasks), QStringList("Refocus"));
    list.selectCategoryChip(2);
    list.searchText = "gemini";
    EXPECT_EQ(namesIn(list.visibleTasks), QStringList("Dictate to Gemini"));
}

TEST_F(RapidTaskListScreenTest, OneClickOpensATaskAndTwoRunIt) {
    const qint64 id = store("Keys", 1, {step(RapidSection::texts, " "), step(RapidSection::macros, "36")});
    RapidTaskListScreen &list = openList();
    TestWindow window(*this);
    QTest::mouseDClick(&window, Qt::LeftButton, {}, window.centreOf("Keys").toPoint());
    stayConnected(2s);
    EXPECT_EQ(input.take(), "+36: -36:") << "and nothing for the text of blanks";
    ASSERT_TRUE(shown<RapidTaskListScreen>());

    list.clickTask(1);
    list.clickTask(id);
    stayConnected(2s);
    EXPECT_EQ(input.take(), "");
    ASSERT_TRUE(shown<RapidTaskScreen>());
    EXPECT_EQ(shown<RapidTaskScreen>()->rapidNameText.value(), "Keys");
}

TEST_F(RapidTaskListScreenTest, RunsNoStepOfATaskWhoseApplicationIsMissing) {
    const qint64 id = store("Log in", 1, {step(RapidSection::applications, "Gone"), step(RapidSection::texts, "pw")});
    QString told;
    QObject::connect(&rapidTasks, &RapidTaskTrigger::validationFailed, [&](const QString &text) { told = text; });
    RapidTaskListScreen &list = openList();
    list.clickTask(id);
    list.clickTask(id);
    stayConnected(2s);
    EXPECT_EQ(input.take(), "");
    EXPECT_EQ(told, "Rapid task stopped: 'Gone' is not available on this Mac.");
}

TEST_F(RapidTaskListScreenTest, CopiesAndDeletesFromACardsMenuWithoutOpeningTheTask) {
    RapidTaskListScreen &list = openList();
    TestWindow window(*this);
    const auto choose = [&](const QString &choice) {
        window.mouse(QEvent::MouseMove, window.centreOf("Options of Social Media"));
        window.click(choice + " Social Media");
        stayConnected(1s);
    };
    choose("Copy");
    EXPECT_EQ(takeSentCounts(), Counts{7});

    choose("Delete");
    window.press(Qt::Key_Escape);
    choose("Delete");
    EXPECT_EQ(takeSentCounts(), Counts());
    window.click("DELETE");
    stayConnected(1s);
    EXPECT_EQ(takeSentCounts(), Counts{6});
    ASSERT_TRUE(shown<RapidTaskListScreen>());
    EXPECT_EQ(namesIn(list.visibleTasks).mid(4), QStringList({"Quick Voice Note", "Social Media (Copy1)"}));
}

TEST_F(RapidTaskListScreenTest, ATaskThatIsBeingDeletedMayBeRenamedButNotReplaced) {
    const qint64 id = store("Old", 2, {step(RapidSection::texts, "A")});
    const auto change = [&](const QString &name, const QList<SelectedAction> &steps) {
        tables.rapidActions.updateCategory({.id = id, .userId = userId(), .rapidTask = name, .categoryId = 2}, steps);
        settle();
    };
    RapidTaskListScreen &list = openList();
    TestWindow window(*this);
    const auto confirm = [&](const QString &problem) {
        list.confirmDelete();
        EXPECT_EQ(list.deleteItem, !problem.isEmpty());
        EXPECT_TRUE(problem.isEmpty() || (window.find(problem) && !window.find("DELETE")));
        EXPECT_EQ(tables.rapidActions.fetchCategoryById(id, userId()).has_value(), !problem.isEmpty());
    };
    list.requestDelete(id);
    change("New", {});
    confirm("This task has just been changed on the device.");

    list.requestDelete(id);
    refuse("DELETE ON categories");
    confirm("This task can't be deleted now.");
    db.run("DROP TRIGGER refuse;");

    list.requestDelete(id);
    change("Newer", {});
    confirm("");
}

TEST_F(RapidTaskListScreenTest, ADeletedTaskLeavesTheHomeGridAndAllElseStays) {
    PersonalizeDataModel home = *tables.personalize.fetchPersonalizeData(userId());
    home.layouts = {{{}, userId(), {1}, "widget", "1x1", "Audio1x1Widget", {{}}},
                    {{}, userId(), {2}, "rapidWidget", "1x1", "Dictate to Gemini", {{.appId = 3}}}};
    ASSERT_TRUE(tables.personalize.savePersonalizeData({home}));

    RapidTaskListScreen &list = openList();
    list.requestDelete(3);
    list.confirmDelete();
    sideMenu.selectMenuItem("Home");
    stayConnected(2s);
    const auto sent = take<PersonalizeSyncDataModel>("PersonalizeData");
    ASSERT_EQ(sent.size(), 1);
    EXPECT_TRUE(toLine(sent[0]).contains("Audio1x1Widget"));
    EXPECT_FALSE(toLine(sent[0]).contains("rapidWidget"));
}
