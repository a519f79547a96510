/*
 * Tests the model behind the home screen: loading a layout, changing it, and keeping the grid, the
 * database and the device in step. The tests prepare rows directly in the tables, act through the
 * model or the view and then compare the three with the base class's helpers. Loading must neither
 * write nor send, and a change that can't be stored must not be shown. Entries that can't be shown
 * here are kept for the device. The last test checks the agreement over a long series of random
 * actions.
 */
#include "support/TestFiles.h"
#include "Views/Personalize/PersonalizeTest.h"

#include <QStandardPaths>

#include <random>

using PersonalizeViewModelTest = PersonalizeTest;
using Ids = QList<qint64>;

TEST_F(PersonalizeViewModelTest, LoadsWhatCanBeShownAndLeavesTheRest) {
    const CategoryCreateModel task = tables.rapidActions.fetchCategories(userId, 1).first();
    // Application 3 is in the drawer twice and must be loaded once. The other entry has a size
    // that does not belong to its widget.
    PersonalizeLayoutModel drawer = builtIn("AppDrawer2x2Widget", 1, {3, 2, 3}), oddSize = builtIn("Gmail1x1Widget", 3);
    drawer.widgetType = "appWidget";
    oddSize.widgetSize = "3x3";
    // Besides four good entries there are a wrong size, an unknown widget, a cell already covered
    // (the 2x2 drawer at 1 reaches 6), a cell beyond the grid (17) and a task that does not exist
    // (999). Each bad one must be skipped without spoiling the rest.
    store({drawer, oddSize, builtIn("Unknown1x1Widget", 3), builtIn("Calendar2x2Widget", 4),
           builtIn("Audio1x1Widget", 6), builtIn("Tally1x1Widget", 17), other("appWidget", 2, 7, "1x3"),
           other("rapidWidget", task.id, 9, "1x2"), other("rapidWidget", task.id, 11),
           other("rapidWidget", 999, 13, "1x2")});

    ASSERT_TRUE(personalize.loadUserPersonalizeDBData());
    EXPECT_EQ(shown(), "AppDrawer2x2Widget@1 Calendar2x2Widget@4 Safari@7 " + task.rapidTask + "@9");
    EXPECT_EQ(inDrawer(), (Ids{3, 2}));
    EXPECT_TRUE(takeSent<PersonalizeSyncDataModel>().isEmpty());

    personalize.generateLayoutModel();
    const PersonalizeDataModel home = stored();
    // The stored layout said Roboto, so this value shows that the layout has really been written
    // anew.
    EXPECT_EQ(home.font, "Nasalization");
    // The 2x2 calendar at 4 is stored with the two cells 4 and 8, although the entry was loaded
    // with its first cell alone.
    EXPECT_EQ(home.layouts[3].layoutId, (Ids{4, 8}));
    EXPECT_EQ(home.layouts[0].applications[1].appId, 2);
    EXPECT_EQ(home.layouts[5].applications[0].appId, task.id);
    // The pins follow the drawer, which holds 3 and 2. They come out as 2 and 3 because pinned()
    // goes by the rows.
    EXPECT_EQ(pinned(), (Ids{2, 3}));
}

TEST_F(PersonalizeViewModelTest, AWidgetThatOnlyTheDeviceKnowsStaysWhereItIs) {
    // Just the first of the three can be shown here, but the others still occupy the cells 2 and
    // 3. The new widget must therefore go to 4, although 2 and 3 look free on the grid.
    openWith({builtIn("Audio1x1Widget", 1), builtIn("Weather1x1Widget", 2), other("webWidget", 57, 3)});
    EXPECT_EQ(shown(), "Audio1x1Widget@1");
    EXPECT_TRUE(personalize.addWidget(*makeWidgetModel("Gmail1x1Widget", WidgetSize::small_1x1)));
    EXPECT_EQ(shown(), "Audio1x1Widget@1 Gmail1x1Widget@4");
    // The entry at 3 has no name in the store, hence the bare "@3".
    EXPECT_EQ(textOf(stored()), "Audio1x1Widget@1 Weather1x1Widget@2 @3 Gmail1x1Widget@4");
    EXPECT_EQ(stored().layouts[2].widgetType, "webWidget");
    EXPECT_EQ(stored().layouts[2].applications[0].appId, 57);
}

TEST_F(PersonalizeViewModelTest, APinAfterAFreshStartKeepsLayoutShortcutsAndAWallpaperThatIsNotHereYet) {
    store({builtIn("AppDrawer2x2Widget", 1), builtIn("Audio1x1Widget", 3)}, "Beach");
    // Gives application 1 a shortcut, which the later change of its pin must leave in the row.
    ASSERT_TRUE(tables.applications.upsertApplication({{}, true, 1, {{77, "macros"}}, true}, userId));

    // The view has not been opened, so the model must read the stored layout before it writes.
    // Otherwise it would store an empty grid over it.
    personalize.applyPinToDrawerChange(1, true);

    expectEverywhere("AppDrawer2x2Widget@1 Audio1x1Widget@3");
    // The background's name has to survive although there is no such picture here.
    EXPECT_EQ(stored().bgImage, "Beach");
    EXPECT_EQ(stored().layouts[0].applications.size(), 1);
    EXPECT_EQ(tables.applications.fetchApplications(userId)->applications[0].shortCuts[0].id, 77);
}

TEST_F(PersonalizeViewModelTest, TheDeviceLearnsOfEveryPin) {
    // One layout without a drawer and one with it. The pin belongs to the application's row, so
    // the device must hear of it in both cases.
    for (const char *widget : {"Audio1x1Widget", "AppDrawer2x2Widget"}) {
        openWith({builtIn(widget, 1)});
        for (const bool isPinned : {true, false}) {
            personalize.applyPinToDrawerChange(1, isPinned);
            const auto sent = takeSent<ApplicationBTModel>(); // else its next list would undo the pin
            ASSERT_EQ(sent.size(), 1);
            EXPECT_EQ(sent[0].applicationDBModel.value(0).applications.value(0).pinToDrawer, isPinned);
        }
    }
}

TEST_F(PersonalizeViewModelTest, ARenamedTaskIsRenamedOnTheHomeScreen) {
    const RapidTask task = tables.rapidActions.fetchTasks(userId, 1).first();
    // Stored without a name, just with the task's id. "New@9" in the stored text further down thus
    // proves that the renaming wrote the layout and did not merely redraw the grid.
    openWith({builtIn("Audio1x1Widget", 1), other("rapidWidget", task.category.id, 9, "2x2")});
    CategoryCreateModel renamed = task.category;
    renamed.rapidTask = "New";
    EXPECT_TRUE(
        rapidTasksViewModel.change(userId, [&] { return tables.rapidActions.updateCategory(renamed, task.actions); }));
    settle();
    expectEverywhere("Audio1x1Widget@1 New@9");
}

TEST_F(PersonalizeViewModelTest, NothingIsWrittenOverALayoutThatCouldNotBeRead) {
    const CategoryCreateModel task = tables.rapidActions.fetchCategories(userId, 1).first();
    store({builtIn("Audio1x1Widget", 1), other("rapidWidget", task.id, 2, "1x2")});
    // The layout itself can still be read, but not the task it refers to. Writing after such half
    // a load would lose the task's widget.
    ASSERT_TRUE(db.run("ALTER TABLE categories RENAME TO away"));

    personalize.placeAddedApplication(2);

    // Both entries are as they were stored, and application 2 has not been added.
    EXPECT_EQ(textOf(stored()), "Audio1x1Widget@1 @2");
    EXPECT_TRUE(takeSent<PersonalizeSyncDataModel>().isEmpty());
}

TEST_F(PersonalizeViewModelTest, OnlyWhatIsStoredIsShownAndTheDeviceGetsItAtLast) {
    openWith({builtIn("Audio1x1Widget", 1)});
    stayConnected(10s); // the device has the whole profile by then
    const WidgetModel mail = *makeWidgetModel("Gmail1x1Widget", WidgetSize::small_1x1);
    // Storing fails from here on. The widget must not stay on the grid, and the person is told by
    // a toast.
    ASSERT_TRUE(db.run("PRAGMA query_only=1"));
    personalize.addWidget(mail);
    EXPECT_TRUE(personalize.toast.showToast);
    EXPECT_EQ(shown(), "Audio1x1Widget@1");
    EXPECT_TRUE(takeSent<PersonalizeSyncDataModel>().isEmpty());

    ASSERT_TRUE(db.run("PRAGMA query_only=0"));
    // The device can't be reached while the widget is added, so the change is stored and has to be
    // sent later.
    hub.setReceiverActive(ReceiverType::usb, false);
    settle();
    personalize.addWidget(mail);
    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    // The completed report lets the waiting layout go out. expectEverywhere() then demands that it
    // is sent once, and not again for each step of the reconnection.
    reportDeviceData(true, true);
    expectEverywhere("Audio1x1Widget@1 Gmail1x1Widget@2");
}

TEST_F(PersonalizeViewModelTest, FollowsTheDeviceAndCanGoBackToWhatItHadBefore) {
    openWith({builtIn("Audio1x1Widget", 1)});
    const WidgetModel mail = *makeWidgetModel("Gmail1x1Widget", WidgetSize::small_1x1);
    personalize.addWidget(mail);
    expectEverywhere("Audio1x1Widget@1 Gmail1x1Widget@2");

    stayConnected(1s);
    // The device reports the older layout without Gmail, and the grid follows.
    device.sendLine(toLine(PersonalizeSyncDataModel{
        "create", "PersonalizeData", {{{}, userId, "prism", "Roboto", {builtIn("Audio1x1Widget", 1)}}}}));
    settle();
    EXPECT_EQ(shown(), "Audio1x1Widget@1");

    // Leads to the very layout that was sent before. It must be sent again all the same, because
    // the device has gone back in the meantime. A comparison with the last message sent would
    // wrongly hold it back.
    personalize.addWidget(mail);
    expectEverywhere("Audio1x1Widget@1 Gmail1x1Widget@2");
}

TEST_F(PersonalizeViewModelTest, AnotherProfileNeverGetsThisGrid) {
    store({builtIn("Audio1x1Widget", 1)});
    // Fills the grid with the first profile's layout before another profile becomes the current
    // one.
    personalize.loadUserPersonalizeDBData();
    profilePush.syncDummyData("Paul", [](bool) {});
    settle();
    ASSERT_NE(constants.currentUserId(), userId);

    // The grid still comes from the first profile here. Storing it under the current profile would
    // overwrite the new one's layout.
    personalize.generateLayoutModel();

    EXPECT_EQ(textOf(stored()), "Audio1x1Widget@1");
    // The new profile keeps its own 13 entries, not the single one from the grid.
    EXPECT_EQ(tables.personalize.fetchPersonalizeData(*constants.currentUserId())->layouts.size(), 13);
    EXPECT_EQ(takeSent<PersonalizeSyncDataModel>().last().personalizeModel.size(), 2);
}

TEST_F(PersonalizeViewModelTest, WhatIsDeletedLeavesTheHomeScreen) {
    const CategoryCreateModel task = tables.rapidActions.fetchCategories(userId, 1).first();
    // Application 2 stands in three places, once in the drawer and twice as a widget of its own.
    // All of them have to go, while the drawer keeps application 1.
    openWith({builtIn("AppDrawer2x2Widget", 1, {2, 1}), other("appWidget", 2, 3), other("appWidget", 2, 4),
              other("rapidWidget", task.id, 9, "2x2")});

    ASSERT_TRUE(tables.applications.deleteApplication(2, userId));
    personalize.removeApplicationWidgets(2);
    expectEverywhere("AppDrawer2x2Widget@1 " + task.rapidTask + "@9");
    EXPECT_EQ(inDrawer(), Ids{1});

    ASSERT_TRUE(tables.rapidActions.deleteCategory(task.id, userId));
    // The task's row is gone by now, so writing the layout again has to leave out the widget that
    // referred to it.
    personalize.generateLayoutModel();
    expectEverywhere("AppDrawer2x2Widget@1");
}

// The device's home screen comes before the rows of the applications on it.
TEST_F(PersonalizeViewModelTest, ReadingStoresAndSendsNothingAndKeepsWhatIsNotKnownYet) {
    openWith({builtIn("Audio1x1Widget", 1)});
    stayConnected(10s); // the device has got it
    // There is no row for application 57, so its widget can't be shown yet. The entry must be
    // stored nevertheless.
    device.sendLine(toLine(PersonalizeSyncDataModel{
        "create",
        "PersonalizeData",
        {{{}, userId, "prism", "Roboto", {builtIn("Audio1x1Widget", 1), other("appWidget", 57, 7)}}}}));
    stayConnected(1s);
    EXPECT_EQ(stored().layouts.size(), 2);
    // Sending the layout back after receiving it would let both sides answer each other without
    // need.
    EXPECT_TRUE(takeSent<PersonalizeSyncDataModel>().isEmpty());

    personalize.addWidget(*makeWidgetModel("Gmail1x1Widget", WidgetSize::small_1x1));
    // Gmail gets a place before cell 7, so the entry that can't be shown moves from index 1 to
    // index 2 and is still there.
    EXPECT_EQ(stored().layouts.value(2).applications.value(0).appId, 57);
}

TEST_F(PersonalizeViewModelTest, TheDeviceLearnsWhichApplicationsAreHere) {
    openWith({other("appWidget", 3, 1)});
    // Reads the grid anew on each call, because the update replaces what it shows.
    const auto isDimmed = [&] { return personalize.gridWidgets()[0][0]->widget->view.toMap()["isDimmed"].toBool(); };
    // openWith() has installed the applications 1 and 2, so the widget of 3 is dimmed.
    EXPECT_TRUE(isDimmed());

    // Now the third one is the only one installed, so the availability of all three rows turns
    // round.
    constants.installedApps = {constants.defaultApp[2]};
    personalize.sendApplications();
    const auto sent = takeSent<ApplicationBTModel>();
    ASSERT_EQ(sent.size(), 1);
    // Each row has to be right, also those of the applications that have just gone.
    for (const ApplicationDB &row : sent[0].applicationDBModel[0].applications)
        EXPECT_EQ(row.isAvailable, row.applicationId == 3);
    stayConnected(100ms);
    EXPECT_FALSE(isDimmed());
}

TEST_F(PersonalizeViewModelTest, AnApplicationStaysHereUntilItIsFoundMissing) {
    openWith({});
    // Runs the comparison with the computer and then reads the result from the row, so each call
    // below is a new search under the conditions set just before it.
    const auto isHere = [&](qint64 appId) {
        personalize.syncApplicationAvailabilityToPc(true);
        settle();
        const auto rows = tables.applications.fetchApplications(userId)->applications;
        return std::ranges::find(rows, appId, &ApplicationDB::applicationId)->isAvailable;
    };
    ASSERT_TRUE(tables.applications.upsertApplication({.isAvailable = true, .applicationId = 1057}, userId));
    // Without this table nobody can say whether application 1057 is installed. A failed search
    // must not count as a missing application.
    ASSERT_TRUE(db.run("ALTER TABLE SystemAppData RENAME TO Away;"));
    EXPECT_TRUE(isHere(1057));
    ASSERT_TRUE(db.run("ALTER TABLE Away RENAME TO SystemAppData;"));
    // The table can be read again and has no entry for 1057, so now it has truly been found
    // missing.
    EXPECT_FALSE(isHere(1057));

    const QString entries = QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation);
    // A file stands where the folder should be, so the folder can't be listed. As above, the
    // application stays available as long as the search fails.
    writeFile(entries, "not a folder that can be read");
    constants.installedApps.clear();
    EXPECT_TRUE(isHere(1));
    QFile::remove(entries);
    // With the file gone there is simply no such folder. That is a valid answer, unlike the
    // failure before, and the application counts as missing.
    EXPECT_FALSE(isHere(1));
}

TEST_F(PersonalizeViewModelTest, AnApplicationHasANameAndAnIconWhateverIsKnownOfIt) {
    // Nothing is stored for this id yet, so the name is made from the number and the icon is the
    // general one.
    EXPECT_EQ(applicationLookup.applicationName(1057), "App 1057");
    EXPECT_EQ(applicationLookup.loadAppIcon(1057).fileName(), "unknown_application.svg");

    ASSERT_TRUE(tables.systemApps.insertNewApps(userId, {{.id = 1057, .name = "Notes"}}));
    EXPECT_EQ(applicationLookup.applicationName(1057), "Notes");
    // Two forms of the icon's file name are accepted. The first file is still there when the
    // second is saved, so the second round also shows which of them goes first.
    for (const QString &file : {QString("%1_1057.png").arg(userId), appIconFileName(userId, 1057)}) {
        QImage(":/images/safari.svg").save(Places::imageFolder() + u'/' + file);
        EXPECT_EQ(applicationLookup.loadAppIcon(1057).fileName(), file);
    }
}

TEST_F(PersonalizeViewModelTest, WhatIsStoredAndLastSentIsAlwaysWhatIsShown) {
    PersonalizeView &view = openWith({builtIn("AppDrawer2x2Widget", 1, {1})});
    // Sends the starting layout once, after openWith() has emptied the record. So lastSent has a
    // value even if the first step changes nothing.
    personalize.generateLayoutModel();
    // The fixed seed repeats the same series on each run, so a failure comes back at the same
    // step.
    std::mt19937 random(7);
    // The lower limit of 1 avoids a division by zero for an empty list. value() then gives an
    // empty entry, and the action runs with an empty id.
    const auto anyOf = [&](const EntryList &list) { return list.all().value(random() % std::max(1, list.rowCount())); };
    QString lastSent;
    for (int step = 0; step < 150; ++step) {
        // 0 deletes, 1 and 2 drag a widget on the grid, 3 adds by a click, and 4 and 5 drag
        // something new in. New things come from the catalogue three times out of four and
        // otherwise from the applications.
        const int action = random() % 6;
        const QVariantMap entry = anyOf(action < 3     ? view.grid.widgets
                                        : random() % 4 ? view.catalogue
                                                       : view.applications);
        const QString id = entry["id"].toString();
        if (action == 0) {
            view.grid.deleteWidget(id);
        } else if (action == 3) {
            view.addWidgetByClick(id);
        } else {
            action < 3 ? view.grid.startDrag(id) : view.startWidgetDrag(id);
            // One drag in five is interrupted by loading the layout again, as happens when the
            // device sends one. The drop that follows still uses the entry chosen before.
            if (random() % 5 == 0)
                personalize.loadUserPersonalizeDBData();
            // The point is anywhere from 0 to 446 in both directions, so drops also hit occupied
            // cells and places where the widget doesn't fit.
            view.grid.performDrop(entry["token"].toString(), QPointF(random() % 447, random() % 447));
            view.grid.endDrag();
        }
        // A step may send several layouts or none. What counts is the last one the device has got,
        // so the value is kept across the steps.
        for (const auto &message : takeSent<PersonalizeSyncDataModel>())
            lastSent = textOf(message.personalizeModel.first());
        if (!shown().isEmpty()) {
            // ASSERT ends the test at the first difference, and the step's number tells where the
            // series went wrong.
            ASSERT_EQ(textOf(stored()), shown()) << step;
            ASSERT_EQ(lastSent, shown()) << step;
        }
    }
}
