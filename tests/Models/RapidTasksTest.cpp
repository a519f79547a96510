#include "Models/RapidActions.h"
#include "Models/RapidSync.h"
#include "support/ExpectToSpeak.h"

TEST(RapidTasks, KnowsASectionByManyNames) {
    const std::pair<const char *, QString> cases[] = {
        {"macro", RapidSection::macros},
        {"Macro Section", RapidSection::macros},
        {"keystrokes", RapidSection::macros},
        {"system action", RapidSection::systemActions},
        {"System_Actions", RapidSection::systemActions},
        {"Url Section", RapidSection::texts},
        {"App Section", RapidSection::applications},
        {"Delay", RapidSection::delays},
        {"macro\t", "macro\t"},
        {"macro-section", "macro-section"},
        {"Else Where", "Else Where"},
        {"", ""},
    };
    for (const auto &[type, section] : cases) {
        EXPECT_EQ(normalizeRapidActionSection(type), section) << type;
        EXPECT_EQ(normalizeRapidActionSection(section), section) << type;
    }
}

TEST(RapidTasks, TakesAnApplicationFromTheStepsNameOnlyWhenNothingElseSaysIt) {
    const auto names = [](const char *actionName, const char *mac, const char *windows) {
        const auto action = normalizeRapidAction({.ActionType = "APP SECTION",
                                                  .ActionName = actionName,
                                                  .ActionShortcut = mac,
                                                  .ActionShortcutWindows = windows});
        EXPECT_EQ(action.ActionType, RapidSection::applications);
        EXPECT_EQ(action.ActionName, actionName);
        return std::pair(action.ActionShortcut, action.ActionShortcutWindows);
    };
    EXPECT_EQ(names(" open  Notes ", " ", "\n"), std::pair(QString("Notes"), QString("Notes")));
    EXPECT_EQ(names("Open Notes", "", "Slack"), std::pair(QString("Slack"), QString("Slack")));
    EXPECT_EQ(names("", "", ""), std::pair(QString(), QString()));
}

TEST(RapidTasks, NormalizesTheRowsOfAnEditor) {
    const SelectedAction row{.action = {.Id = QUuid::createUuid(), .PositionId = 3, .ActionType = "Text"},
                             .isDropTarget = true};
    const auto rows = normalizeSelectedActions({row});
    ASSERT_EQ(rows.size(), 1);
    EXPECT_FALSE(rows[0].isDropTarget);
    EXPECT_NE(rows[0].id, row.id);
    EXPECT_NE(rows[0].action.id, row.action.id);
    EXPECT_EQ(rows[0].action.Id, row.action.Id);
    EXPECT_EQ(rows[0].action.PositionId, 3);
}

TEST(RapidTasks, TravelsToTheDeviceAndBack) {
    const CategoryCreateModel task{.id = 7, .userId = 2, .rapidTask = "Focus", .categoryId = 3};
    const QList<RapidActionSequenceModel> steps = {
        {.PositionId = 0,
         .ActionType = "macrosSection",
         .ActionName = "Copy",
         .ActionId = 9,
         .ActionShortcut = "55+8",
         .ActionShortcutWindows = "CTRL + C"},
        {.PositionId = 1, .ActionType = "URL"},
        {.ActionType = "New Kind"},
    };
    const RapidData sent = toRapidData(task, steps);
    EXPECT_EQ(toLine(sent),
              R"({"userId":2,"rapidDetails":[{"rapidId":7,"rapidName":"Focus","rapidCategoryId":3,"rapidActions":[)"
              R"({"actionType":"Macro","actionId":9,"actionName":"Copy","windows":"CTRL + C","mac":"55+8"},)"
              R"({"actionType":"Text","actionId":1,"actionName":"","windows":"","mac":""},)"
              R"({"actionType":"New Kind","actionId":0,"actionName":"","windows":"","mac":""}]}]})");

    const QList<RapidTask> received = rapidTasksIn(sent);
    ASSERT_EQ(received.size(), 1);
    EXPECT_EQ(toLine(received[0].category), R"({"Id":7,"UserId":2,"RapidTask":"Focus","CategoryId":3})");
    ASSERT_EQ(received[0].actions.size(), 3);
    const RapidActionSequenceModel step = received[0].actions[2].action;
    EXPECT_TRUE(step.Id);
    EXPECT_EQ(step.PositionId, 2);
    EXPECT_EQ(step.UserId, 2);
    EXPECT_EQ(step.RapidId, 7);
    EXPECT_EQ(received[0].actions[0].action.ActionShortcut, "55+8");
}

TEST(RapidTasks, SpeakTheLinesOfTheDevice) {
    expectToSpeak<RapidTriggerDataModel>(R"({"dataType":"RapidTriggerData","method":"open",)"
                                         R"("rapidTriggerData":{"categoryId":1,"rapidId":2,"rapidName":"Focus"}})");
    expectToSpeak<RapidActionSequenceModel>(
        R"({"Id":"0B9A7D5C-98F4-4D1C-8B1E-3D2A7E60F1AB","ActionType":"Text","ActionName":"a","ActionShortcut":"b",)"
        R"("ActionShortcutWindows":"c"})");
}
