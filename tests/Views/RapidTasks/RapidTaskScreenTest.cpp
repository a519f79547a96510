#include "Views/RapidTasks/RapidTasksTest.h"
#include "Views/TestWindow.h"

#include <QTest>

class RapidTaskScreenTest : public RapidTasksTest {
protected:
    RapidTaskScreen &create() { return openMenu<RapidTaskScreen>("Rapid Task Create"); }
    RapidTaskScreen &edit(qint64 id) {
        sideMenu.selectedRapidCategory = *tables.rapidActions.fetchCategoryById(id, userId());
        return openMenu<RapidTaskScreen>("Rapid Task Update");
    }

    // A text step for each letter.
    static void addTexts(RapidTaskScreen &screen, const QString &letters) {
        for (const QChar letter : letters) {
            screen.editors.textInput = letter;
            screen.editors.addTextAction();
        }
    }
    static QString idOf(const EntryList &list, const QString &name) {
        return list.all().value(namesIn(list).indexOf(name))["id"].toString();
    }
    static QString stepsOf(RapidTaskScreen &screen) { return namesIn(screen.sequence.rows).join(' '); }

    // "position|type|name|Mac form|Windows form" for each.
    QStringList storedSteps(qint64 id) {
        QStringList steps;
        for (const RapidActionSequenceModel &action : tables.rapidActions.fetchActions(userId(), id))
            steps += QStringList{QString::number(*action.PositionId), action.ActionType, action.ActionName,
                                 action.ActionShortcut, action.ActionShortcutWindows}
                         .join('|');
        return steps;
    }

    // Opens a section of the catalogue, and waits until that has its full height.
    static void expand(TestWindow &window, const QString &title) {
        window.click(title + " section");
        const QQuickItem *card = window.find(title + " section")->parentItem();
        EXPECT_TRUE(QTest::qWaitFor(
            [&] { return card->height() == card->childItems().last()->y() + card->childItems().last()->height(); },
            60'000));
    }
};

TEST_F(RapidTaskScreenTest, StoresAndSendsEachKindOfStepAndLeadsToTheList) {
    RapidTaskScreen &screen = create();
    ActionEditors &editors = screen.editors;
    screen.rapidNameText = " ";
    screen.selectedCategoryID = 4;
    screen.sequence.performDrop(idOf(screen.catalogue.filteredSystemActions, "Mute"));
    screen.addApplicationAction("Notes");
    editors.textInput = " hunter2\n";
    editors.addTextAction();
    editors.addTextAction(); // empty by now
    editors.increaseDelay();
    editors.addDelayAction();
    screen.sequence.logSelectedAction(idOf(screen.sequence.rows, " hunter2\n"));

    screen.submitRapidTask();
    EXPECT_EQ(
        storedSteps(7),
        QStringList({"0|systemActions|Mute|MUTE_FUNCTION|VOLUMEMUTE", "1|applicationSection|Open Notes|Notes|Notes",
                     "2|textSection| hunter2\n|hunter2|hunter2", "3|delaySection|Delay: 1.0 Sec|1.0|1.0"}));
    EXPECT_EQ(screen.editorOverlay.value(), "saved");
    EXPECT_EQ(screen.validationMessages.value(),
              "Please Fill the Name Field.\nPlease Select the Tag.\nPlease Create Atleast 2 Sequences.")
        << "the form is empty again";
    EXPECT_EQ(editors.seconds, 0.5);

    settle();
    const auto sent = take<RapidDataSyncModel>("RapidData");
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(sent[0].rapidData.last().rapidDetails[0].rapidCategoryId, 4);
    sideMenu.selectMenuItem("Home");
    stayConnected(2s);
    EXPECT_TRUE(shown<RapidTaskListScreen>());
    EXPECT_FALSE(log.take().join().contains("hunter2"));
}

TEST_F(RapidTaskScreenTest, AHalfWrittenTaskIsThereAgainAfterABreakOfTheCable) {
    RapidTaskScreen &screen = create();
    screen.rapidNameText = "Half";
    addTexts(screen, "AB");
    device.unplug();
    clock.advance(1s);
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
    connectDevice();
    reportDeviceData(true, true);
    stayConnected(1s);
    ASSERT_EQ(shown<RapidTaskScreen>(), &screen);
    EXPECT_EQ(navigation.path(), QList({ScreenType::sideMenuView}));
    EXPECT_EQ(screen.rapidNameText.value(), "Half");
    EXPECT_EQ(stepsOf(screen), "A B");
}

TEST_F(RapidTaskScreenTest, AHalfWrittenTaskGoesWithItsAuthorsDevice) {
    const struct {
        const char *device, *profile;
        bool isTheSame;
    } cases[] = {
        {"D1", "Marie", true}, {"D2", "Marie", false}, {"", "Marie", false}, {"", "Marie", true}, {"", "Pierre", false},
    };
    for (const auto &[identity, profile, isTheSame] : cases) {
        create().rapidNameText = "Half";
        device.unplug();
        clock.advance(1s);
        connectDevice(identity);
        reportDeviceData(true, false);
        device.sendLine(toLine(UserBTModel{"create", "UserData", {{.id = 1, .name = profile, .isDefaultUser = true}}}));
        reportDeviceData(true, true);
        stayConnected(1s);
        EXPECT_EQ(navigation.path(), QList({ScreenType::sideMenuView}));
        EXPECT_EQ(constants.currentUser()->name, profile);
        EXPECT_EQ(shown<RapidTaskScreen>() != nullptr, isTheSame) << identity << ' ' << profile;
    }
}

TEST_F(RapidTaskScreenTest, PutsWhatIsDroppedOnARowInItsPlace) {
    const QStringList cases[] = {{"A", "C", "B C A D"},       {"D", "B", "A D B C"}, {"B", "B", "A B C D"},
                                 {"Cut", "C", "A B Cut C D"}, {"?", "C", "A B C D"}, {"A", "?", "A B C D"}};
    for (const QStringList &each : cases) {
        RapidTaskScreen &screen = create();
        addTexts(screen, "ABCD");
        const EntryList &rows = screen.sequence.rows;
        const EntryList &source = each[0] == "Cut" ? screen.catalogue.filteredSystemActions : rows;
        screen.sequence.applyRowDrop(idOf(source, each[0]), idOf(rows, each[1]));
        EXPECT_EQ(stepsOf(screen), each[2]);
        qint64 position = 0;
        for (const SelectedAction &row : screen.sequence.selectedActions())
            EXPECT_EQ(row.action.PositionId, position++);
    }
}

TEST_F(RapidTaskScreenTest, TheSequenceIsBuiltWithThePointerAndWithTheKeyboard) {
    RapidTaskScreen &screen = create();
    TestWindow window(*this);
    expand(window, "System Actions");
    screen.catalogue.text = "MUTE";
    EXPECT_EQ(namesIn(screen.catalogue.filteredSystemActions), QStringList({"Mute", "Unmute"}));

    window.mouse(QEvent::MouseMove, window.centreOf("Mute"));
    window.click("Mute");
    window.drag("Mute", "Name");
    EXPECT_EQ(stepsOf(screen), "");
    window.drag("Mute", "Steps");
    window.drag("Unmute", "1. Mute");
    EXPECT_EQ(stepsOf(screen), "Unmute Mute");
    window.drag("1. Unmute", "2. Mute");
    window.drag("1. Mute", "Steps");
    EXPECT_EQ(stepsOf(screen), "Mute Unmute");
    EXPECT_FALSE(screen.sequence.isDropTargetHighlighted);

    window.click("Search");
    window.press(Qt::Key_Tab);
    window.press(Qt::Key_Return);
    window.click("3. Mute");
    for (int times = 0; times < 3; ++times)
        window.press(Qt::Key_Up);
    EXPECT_EQ(stepsOf(screen), "Mute Mute Unmute");
    window.click("Delete step 2");
    EXPECT_EQ(stepsOf(screen), "Mute Unmute");
}

TEST_F(RapidTaskScreenTest, AClickBesideTheApplicationsFoldsTheirCard) {
    create();
    TestWindow window(*this);
    expand(window, "Applications");
    ASSERT_TRUE(window.find("Add application"));
    window.clickAt(window.centreOf("Add application") + QPointF(0, 36));
    EXPECT_FALSE(window.find("Add application"));
}

TEST_F(RapidTaskScreenTest, TheValidationCardFollowsWhatIsMendedBelowIt) {
    RapidTaskScreen &screen = create();
    TestWindow window(*this);
    addTexts(screen, "A");
    window.click("Create");
    EXPECT_TRUE(window.find("Please Select the Tag."));
    window.click("Design");
    window.click("Name");
    window.press(Qt::Key_X, "x");
    EXPECT_EQ(screen.validationMessages.value(), "Please Create Atleast 2 Sequences.");
    EXPECT_FALSE(window.find("Please Select the Tag."));
    window.press(Qt::Key_Escape);
    EXPECT_EQ(screen.editorOverlay.value(), "");

    window.click("Create");
    EXPECT_TRUE(window.find("Please Create Atleast 2 Sequences."));
    addTexts(screen, "B");
    EXPECT_EQ(screen.editorOverlay.value(), "") << "nothing is missing any more";
    window.click("Create");
    EXPECT_TRUE(window.find("Please do not disconnect."));
    EXPECT_FALSE(window.find("Name")->isEnabled());
}

TEST_F(RapidTaskScreenTest, TellsOfWhatWasBegunAndNotAddedBeforeTheTaskIsStored) {
    for (const bool isNew : {true, false}) {
        RapidTaskScreen &screen = isNew ? create() : edit(1);
        ActionEditors &editors = screen.editors;
        screen.rapidNameText = "Letter";
        screen.selectedCategoryID = 4;
        addTexts(screen, "AB");
        editors.increaseDelay();
        editors.addDelayAction();
        editors.textInput = " \n";
        EXPECT_EQ(screen.validationMessages.value(), "") << "these are no step, and a delay stays in its editor";

        editors.textInput = "Dear Ann";
        editors.macroText = "Go";
        editors.increaseDelay();
        screen.submitRapidTask();
        EXPECT_EQ(screen.editorOverlay.value(), "validation");
        EXPECT_EQ(screen.validationMessages.value(),
                  "Please Add the Text or Clear It.\nPlease Add the Macro or Close It.\n"
                  "Please Add the Delay or Set It Back.");
        editors.addTextAction();
        editors.closeMacroEditor();
        editors.decreaseDelay();
        screen.submitRapidTask();
        EXPECT_EQ(screen.editorOverlay.value(), "saved");
        EXPECT_EQ(tables.rapidActions.fetchCategories(userId(), 4).value(0).rapidTask, "Letter");
    }
}

TEST_F(RapidTaskScreenTest, RecordsAMacroAndRefusesOneWithoutNameOrKeys) {
    RapidTaskScreen &screen = create();
    ActionEditors &editors = screen.editors;
    TestWindow window(*this);
    expand(window, "Macro");
    window.click("New macro");
    window.click("ENTER KEYSTROKES");
    window.press(Qt::Key_F5);
    window.click("Add macro");
    EXPECT_TRUE(window.find("Please Fill Macro Name Field"));
    EXPECT_FALSE(window.find("Please Enter KEYSTROKES"));
    window.click("Close");

    window.click("ENTER NAME");
    for (const QChar letter : QString(" go "))
        window.press(Qt::Key(letter.toUpper().unicode()), letter);
    window.click("ENTER KEYSTROKES"); // begins anew
    window.press(Qt::Key_Return);
    window.click("Add macro");
    ASSERT_EQ(stepsOf(screen), "GO");
    const RapidActionSequenceModel action = screen.sequence.selectedActions()[0].action;
    EXPECT_EQ(action.ActionShortcut, "36");
    EXPECT_EQ(action.ActionShortcutWindows, "ENTER");

    window.click("New macro");
    window.click("ENTER KEYSTROKES");
    window.press(Qt::Key_F5);
    window.click("Macro section");
    EXPECT_FALSE(editors.isExpandedMacro || editors.keys.isCaptureEnabled());
    EXPECT_EQ(editors.keysText.value(), "");
}

TEST_F(RapidTaskScreenTest, AMacroIsMadeWithTheKeyboardAlone) {
    RapidTaskScreen &screen = create();
    TestWindow window(*this);
    expand(window, "Macro");
    window.press(Qt::Key_Tab);
    window.press(Qt::Key_Space);
    window.press(Qt::Key_A, "a");
    window.press(Qt::Key_Tab);
    window.press(Qt::Key_Space);
    window.press(Qt::Key_Return);
    window.press(Qt::Key_Return);
    EXPECT_EQ(window.focused(), "ENTER KEYSTROKES");
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Space})
        window.press(key);
    ASSERT_EQ(stepsOf(screen), "A");
    EXPECT_EQ(screen.sequence.selectedActions()[0].action.ActionShortcut, "36");
    EXPECT_EQ(window.focused(), "New macro");
}

TEST_F(RapidTaskScreenTest, ADelayStaysBetweenItsLimits) {
    ActionEditors &editors = create().editors;
    EXPECT_FALSE(editors.decreaseDelay());
    int clicks = 0;
    while (clicks < 100 && editors.increaseDelay())
        ++clicks;
    EXPECT_EQ(clicks, 39);
    EXPECT_EQ(editors.delayName.value(), "Delay: 20.0 Sec");
}

TEST_F(RapidTaskScreenTest, OffersThoseOfTheUsersApplicationsThatAreHere) {
    RapidTaskScreen &screen = create();
    tables.applications.upsertApplication({.applicationId = 1001}, userId());
    constants.installedApps = {{.id = 2, .name = "Safari"}, {.id = 9, .name = "Not the user's"}};
    constants.allSystemInstalledApp = {{.id = 1001, .name = "Notes"}};
    Q_EMIT constants.applicationsChanged();
    settle();
    EXPECT_EQ(namesIn(screen.catalogue.applications), QStringList({"Safari", "Notes"}));
}

TEST_F(RapidTaskScreenTest, AnUpdateReplacesNameTagAndSteps) {
    const qint64 id = store("Old", 2, {step(RapidSection::texts, "A"), step(RapidSection::texts, "B")});
    RapidTaskScreen &screen = edit(id);
    EXPECT_EQ(screen.selectedCategoryID, 2);
    screen.rapidNameText = "New";
    screen.selectedCategoryID = 5;
    screen.sequence.deleteSelectedAction(idOf(screen.sequence.rows, "A"));
    addTexts(screen, "C");
    screen.submitRapidTask();
    EXPECT_EQ(storedSteps(id), QStringList({"0|textSection|B|B|B", "1|textSection|C|C|C"}));
    EXPECT_EQ(tables.rapidActions.fetchCategories(userId(), 5).value(0).rapidTask, "New");
}

TEST_F(RapidTaskScreenTest, ATaskMayKeepATagThatIsNone) {
    const qint64 id = store("Old", 0, {step(RapidSection::texts, "A"), step(RapidSection::texts, "B")});
    RapidTaskScreen &screen = edit(id);
    screen.rapidNameText = "New";
    screen.submitRapidTask();
    EXPECT_FALSE(screen.isValidationError);
    EXPECT_EQ(tables.rapidActions.fetchCategoryById(id, userId())->rapidTask, "New");
}

TEST_F(RapidTaskScreenTest, WhatThePersonHasNotTouchedFollowsTheDevice) {
    const auto change = [this](qint64 id, const QString &name, qint64 tag, const QString &letters) {
        QList<SelectedAction> steps;
        for (const QChar letter : letters)
            steps += SelectedAction{.action = step(RapidSection::texts, letter)};
        tables.rapidActions.updateCategory({id, userId(), name, tag}, steps);
        settle();
    };
    // What the device makes of "ABC" while the person drags the first of two steps to the second, adds and deletes
    // some, and what comes of it.
    const struct {
        QString theirs, dragged, added, deleted, both;
    } cases[] = {
        {"ABCD", "", "", "", "A B C D"},   {"BA", "", "", "", "B A"},    {"ABCD", "", "X", "", "A B C X D"},
        {"DABC", "AC", "", "", "B C D A"}, {"AC", "", "X", "", "A C X"}, {"ABCD", "", "", "C", "A B D"},
        {"ABBC", "", "", "A", "B B C"},    {"AB", "", "", "C", "A B"},
    };
    for (const auto &[theirs, dragged, added, deleted, both] : cases) {
        const qint64 id = store("Old", 2, {});
        change(id, "Old", 2, "ABC");
        RapidTaskScreen &screen = edit(id);
        const EntryList &rows = screen.sequence.rows;
        screen.rapidNameText = "New";
        screen.sequence.applyRowDrop(idOf(rows, dragged.left(1)), idOf(rows, dragged.right(1)));
        addTexts(screen, added);
        screen.sequence.deleteSelectedAction(idOf(rows, deleted));
        change(id, "Old", 3, theirs);
        EXPECT_EQ(stepsOf(screen), both);
        change(id, "Theirs", 3, theirs);

        screen.submitRapidTask();
        EXPECT_EQ(toLine(*tables.rapidActions.fetchCategoryById(id, userId())),
                  toLine(CategoryCreateModel{id, userId(), "New", 3}));
        EXPECT_EQ(storedSteps(id).size(), both.split(' ').size());
        tables.rapidActions.deleteCategory(id, userId());
    }

    const qint64 id = store("Old", 2, {});
    const RapidTaskScreen &untouched = edit(id);
    change(id, "Renamed", 2, "");
    EXPECT_EQ(untouched.rapidNameText.value(), "Renamed");
}

TEST_F(RapidTaskScreenTest, AnotherTaskThatTheDeviceHasPutInItsPlaceStays) {
    const qint64 id = store("Old", 2, {step(RapidSection::texts, "A"), step(RapidSection::texts, "B")});
    RapidTaskScreen &screen = edit(id);
    screen.rapidNameText = "New";
    ASSERT_TRUE(tables.rapidActions.updateCategory({.id = id, .userId = userId(), .rapidTask = "Theirs"}, {}));
    settle();
    screen.submitRapidTask();
    EXPECT_EQ(tables.rapidActions.fetchCategoryById(id, userId())->rapidTask, "Theirs");
    EXPECT_EQ(tables.rapidActions.fetchCategories(userId(), 2).value(0).rapidTask, "New");
}

TEST_F(RapidTaskScreenTest, ATaskStaysWithItsProfileWhenTheDeviceSwitchesToAnother) {
    const qint64 owner = userId();
    RapidTaskScreen &screen = edit(3);
    screen.rapidNameText = "New";
    constants.setCurrentUser(users.getUserById(*users.insertUser({.name = "Pierre"})));
    screen.submitRapidTask();
    EXPECT_EQ(screen.editorOverlay.value(), "saved");
    EXPECT_EQ(tables.rapidActions.fetchCategoryById(3, owner)->rapidTask, "New");
    EXPECT_TRUE(tables.rapidActions.fetchTasks(userId(), 0).isEmpty());

    // The same with a new one, until its author is deleted.
    const qint64 pierre = userId();
    constants.setCurrentUser(users.getUserById(owner));
    for (const bool isDeleted : {false, true}) {
        constants.setCurrentUser(users.getUserById(pierre));
        RapidTaskScreen &ofPierre = create();
        constants.setCurrentUser(users.getUserById(owner));
        if (isDeleted) {
            users.deleteUser(pierre);
            settle();
            users.insertUser({.id = pierre, .name = "Another"});
        }
        ofPierre.rapidNameText = "Pierre's";
        ofPierre.selectedCategoryID = 4;
        addTexts(ofPierre, "AB");
        ofPierre.submitRapidTask();
        EXPECT_EQ(ofPierre.editorOverlay.value(), isDeleted ? "validation" : "saved");
        EXPECT_EQ(tables.rapidActions.fetchTasks(pierre, 4).size(), isDeleted ? 0 : 1);
        EXPECT_TRUE(tables.rapidActions.fetchTasks(owner, 4).isEmpty());
    }
}

TEST_F(RapidTaskScreenTest, WhatCannotBeStoredStaysInTheFormAndTheCardSaysWhy) {
    const auto expectRefusal = [&](RapidTaskScreen &screen, const char *reason) {
        addTexts(screen, "AB");
        screen.submitRapidTask();
        EXPECT_EQ(screen.editorOverlay.value(), "validation");
        EXPECT_EQ(screen.validationMessages.value(), reason);
    };
    RapidTaskScreen &ofOneThatIsGone = edit(1);
    tables.rapidActions.deleteCategory(1, userId());
    expectRefusal(ofOneThatIsGone, "This task has been deleted meanwhile.");
    EXPECT_TRUE(storedSteps(1).isEmpty());

    makeStepsUnreadable();
    RapidTaskScreen &ofOneNotRead = edit(2);
    makeStepsReadable();
    expectRefusal(ofOneNotRead, "This task can't be stored now.");
    EXPECT_EQ(storedSteps(2).size(), 7);

    refuse("INSERT ON actions");
    RapidTaskScreen &ofANewOne = create();
    ofANewOne.rapidNameText = "New";
    ofANewOne.selectedCategoryID = 1;
    expectRefusal(ofANewOne, "This task can't be stored now.");
}
