#include "Views/Applications/ApplicationsTest.h"
#include "Views/TestWindow.h"

#include <QTest>

class ApplicationViewTest : public ApplicationsTest {
protected:
    // The ids in the grid, a macro's with an "m"; the same must be stored.
    QString grid() {
        QStringList stored;
        const ApplicationDB application = *row(view->selectedApp.value()["id"].toLongLong());
        for (const ShortcutType &shortcut : application.shortCuts)
            stored += QString("%1_%2").arg(shortcut.id).arg(shortcut.type);
        EXPECT_EQ(stored.join(','), each("key", view->grid.tiles));
        return stored.join(' ').remove("_shortcut").replace("_macros", "m");
    }
    void fillForm(const QString &name, const QList<Qt::Key> &keys) {
        MacrosSection &macros = view->macros;
        macros.isCreating = true;
        macros.macroName = name;
        macros.keys.startKeyCapture();
        for (const Qt::Key key : keys)
            macros.keys.press(QKeyEvent(QEvent::KeyPress, key, Qt::NoModifier));
    }
    void createMacro(const QString &name) {
        fillForm(name, {Qt::Key_Control, Qt::Key_Tab});
        view->macros.saveMacro();
    }
};

TEST_F(ApplicationViewTest, TellsTheDeviceWhatIsStoredAndAgainWhenSomethingHasChanged) {
    tables.applications.updateIsAvailable(safari, userId(), true);
    open();
    EXPECT_EQ(takeSent(), "MacrosData UserAppMacroData ApplicationData ApplicationData");
    const auto last = fromLine<ApplicationBTModel>(written.trimmed().split('\n').last());
    EXPECT_EQ(toLine(last->applicationDBModel.first()), toLine(*tables.applications.fetchApplications(userId())));
    EXPECT_EQ(each("name", view->tiles), "Google Chrome,Safari,Microsoft Word");
    EXPECT_EQ(each("isDimmed", view->tiles), "true,true,true");

    sideMenu.selectMenuItem("Home");
    takeSent();
    open();
    EXPECT_EQ(takeSent(), "MacrosData UserAppMacroData ApplicationData");
}

TEST_F(ApplicationViewTest, SelectingStoresDefaultsOnlyWhereThereIsNoRow) {
    view->selectApp(idOf("Opera"));
    EXPECT_EQ(takeSent(), "ApplicationData MacrosData UserAppMacroData");
    EXPECT_EQ(grid(), "1 2 3 4 5 10");
    view->grid.deleteShortcut("2_shortcut");
    select(word);

    for (const QByteArray table : {"Shortcuts", "Macros"}) {
        db.run("ALTER TABLE " + table + " RENAME TO Away;");
        view->selectApp(idOf("Opera"));
        db.run("ALTER TABLE Away RENAME TO " + table + ";");
        EXPECT_EQ(view->selectedApp.value()["name"], "Microsoft Word");
        EXPECT_EQ(takeSent(), "");
    }
    select(idOf("Opera"));
    EXPECT_EQ(grid(), "1 3 4 5 10");
}

TEST_F(ApplicationViewTest, ADropTakesThePlaceOfTheNearestTile) {
    select(safari);
    createMacro("one");
    const struct {
        const char *key;
        qreal x;
        const char *after;
    } drops[] = {
        {"1_shortcut", 210, "2 3 1 4 5 10"},           {"5_shortcut", -50, "5 2 3 1 4 10"},
        {"1_macros", 9000, "5 2 3 1 4 1m 10"},         {"1_shortcut", 600, "5 2 3 4 1m 10 1"},
        {"text from elsewhere", 0, "5 2 3 4 1m 10 1"}, {"7_shortcut", 50, "7 5 2 3 4 1m 10 1"},
        {"8_shortcut", 100, "7 8 5 2 3 4 1m 10 1"},    {"9_shortcut", 0, "7 8 5 2 3 4 1m 10 1"},
        {"1_macros", 0, "1m 7 8 5 2 3 4 10 1"},
    };
    for (const auto &[key, x, after] : drops) {
        QVariantList centres;
        while (centres.size() < view->grid.tiles.rowCount())
            centres += QPointF(100 * centres.size(), 0);
        view->grid.performDrop(key, {x, 30}, centres);
        EXPECT_EQ(grid(), after) << key;
    }
    EXPECT_EQ(view->viewModel.toast.toastMessage.value(), "You can only add up to 9 shortcuts.");
    clock.advance(1500ms);
    EXPECT_FALSE(view->viewModel.toast.showToast);
}

TEST_F(ApplicationViewTest, WhatCannotBeShownLeavesRoomInTheGrid) {
    ApplicationDB full = *row(safari);
    full.shortCuts.clear();
    for (qint64 id = 901; id <= 909; ++id)
        full.shortCuts += {id, "shortcut"};
    tables.applications.updateApplication(full, userId());
    select(safari);
    EXPECT_EQ(each("key", view->grid.tiles), "");
    for (const char *key : {"1_shortcut", "2_shortcut"})
        EXPECT_TRUE(view->grid.place(key, 9));
    EXPECT_EQ(each("key", view->grid.tiles), "1_shortcut,2_shortcut");
    const QList<ShortcutType> stored = row(safari)->shortCuts;
    EXPECT_TRUE(stored.size() == 9 && stored[0].id == 901 && stored[6].id == 907) << "as many as the device shows";
}

TEST_F(ApplicationViewTest, APinGoesWithTheHomeScreenAndOutlastsEveryChangeOfTheGrid) {
    select(safari);
    view->viewModel.setPinToDrawer(true);
    EXPECT_TRUE(personalize.isInDrawer(safari));
    EXPECT_EQ(takeSent(), "ApplicationData PersonalizeData");

    view->grid.place("7_shortcut", 0);
    view->grid.deleteShortcut("3_shortcut");
    takeSent();
    view->viewModel.restoreDefaultShortcuts();
    EXPECT_EQ(takeSent(), "ApplicationData");
    EXPECT_EQ(grid(), "1 2 3 4 5 10");
    EXPECT_TRUE(row(safari)->pinToDrawer);
    select(word);
    EXPECT_FALSE(view->viewModel.isAppPinToDrawer);
}

TEST_F(ApplicationViewTest, SwitchesShortcutsOffAndOn) {
    const auto message = [this](qint64 appId, const QString &name, bool isOn) {
        return toLine(ShortcutEnableBTModel{"update", "AppShortcutEnableData", {{userId(), appId, name, isOn}}});
    };
    constexpr qint64 ofAnotherComputer = 5001;
    tables.systemApps.insertNewApps(userId(), {{.id = ofAnotherComputer, .name = "Elsewhere"}});
    select(ofAnotherComputer);
    view->viewModel.setAppShortcutEnabled(false);
    takeSent();
    EXPECT_TRUE(written.contains(message(ofAnotherComputer, "Elsewhere", false)));

    select(safari);
    for (const bool isOn : {false, true}) {
        view->viewModel.setAppShortcutEnabled(isOn);
        EXPECT_EQ(takeSent(), "AppShortcutEnableData");
        EXPECT_TRUE(written.contains(message(safari, "Safari", isOn)));
        select(safari);
        EXPECT_EQ(view->viewModel.isAppShortcutEnabledForSelectedApp, isOn);
    }

    hub.setReceiverActive(ReceiverType::usb, false);
    for (const qint64 appId : {safari, word}) {
        select(appId);
        view->viewModel.setAppShortcutEnabled(false);
    }
    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    reportDeviceData(true, true);
    takeSent();
    EXPECT_TRUE(written.contains(message(safari, "Safari", false)));
    EXPECT_TRUE(written.contains(message(word, "Microsoft Word", false)));
}

TEST_F(ApplicationViewTest, AMacroNeedsANameAndKeysAndBelongsToOneApplication) {
    select(safari);
    MacrosSection &macros = view->macros;
    fillForm("  ", {});
    macros.saveMacro();
    EXPECT_EQ(macros.alertMessage.value(), "Please Fill Macro Name Field.");
    fillForm("a", {});
    macros.saveMacro();
    EXPECT_EQ(macros.alertMessage.value(), "Please Enter KEYSTROKES.");

    createMacro(" next tab ");
    EXPECT_EQ(takeSent(), "MacrosData UserAppMacroData");
    EXPECT_TRUE(written.contains(R"("name":"NEXT TAB","type":"macros")"));
    EXPECT_TRUE(written.contains(R"("windows":"CTRL + TAB","mac":"59+48")"));
    EXPECT_FALSE(macros.isCreating || macros.keys.isCaptureEnabled());
    EXPECT_EQ(each("name", macros.tiles), "NEXT TAB");

    fillForm("half", {Qt::Key_Tab});
    select(word);
    EXPECT_FALSE(macros.isCreating || macros.keys.isCaptureEnabled());
    EXPECT_EQ(each("name", macros.tiles), "");
}

TEST_F(ApplicationViewTest, ADeletedMacroLeavesTheGridAndBothTables) {
    select(safari);
    createMacro("one");
    view->grid.place("1_macros", 1);
    takeSent();
    view->macros.toggleMacroSelection(1);
    view->macros.deleteSelectedMacro();
    EXPECT_EQ(takeSent(), "ApplicationData MacrosData UserAppMacroData");
    EXPECT_EQ(grid(), "1 2 3 4 5 10");
    EXPECT_TRUE(tables.macros.fetchAllMacros().isEmpty() && tables.macros.fetchAllUserAppMacros().isEmpty());

    createMacro("two");
    const qint64 two = view->viewModel.appMacros()[0].id;
    view->macros.toggleMacroSelection(two);
    tables.macros.deleteMacro(two); // by the device
    settle();
    EXPECT_EQ(view->macros.selectedMacroID, 0);
}

TEST_F(ApplicationViewTest, WhatCannotBeStoredIsNeitherShownNorSent) {
    select(safari);
    createMacro("one");
    view->grid.place("1_macros", 0);
    clock.advance(1500ms);
    takeSent();
    ApplicationViewModel &model = view->viewModel;
    const std::pair<const char *, std::function<void()>> attempts[] = {
        {"INSERT ON Shortcuts", [&] { view->grid.place("7_shortcut", 0); }},
        {"UPDATE ON Applications", [&] { model.setPinToDrawer(true); }},
        {"DELETE ON ShortcutEnable", [&] { model.setAppShortcutEnabled(false); }},
        {"DELETE ON Applications", [&] { view->confirmDeleteApplication(); }},
        {"DELETE ON Macros", [&] { model.deleteMacro(1); }},
        {"INSERT ON UserAppMacros", [&] { createMacro("two"); }},
    };
    for (const auto &[write, attempt] : attempts) {
        SCOPED_TRACE(write);
        refuse(write);
        attempt();
        EXPECT_EQ(takeSent(), "");
        EXPECT_EQ(grid(), "1m 1 2 3 4 5 10");
        EXPECT_TRUE(model.isAppShortcutEnabledForSelectedApp && !model.isAppPinToDrawer && !model.toast.showToast);
        EXPECT_EQ(tables.macros.fetchAllMacros().size(), 1);
        EXPECT_EQ(tables.macros.fetchAllUserAppMacros().size(), 1);
    }
    EXPECT_EQ(view->macros.macroName.value(), "two");
}

TEST_F(ApplicationViewTest, ADeletedApplicationTakesItsMacrosAndItsSwitchAlong) {
    select(word);
    createMacro("stays");
    select(safari);
    createMacro("goes");
    takeSent();
    view->confirmDeleteApplication();
    const QStringList sent = takeSent().split(' ');
    for (const char *dataType : {"ApplicationData", "MacrosData", "UserAppMacroData", "AppShortcutEnableData"})
        EXPECT_TRUE(sent.contains(dataType)) << dataType;
    EXPECT_TRUE(written.contains(R"("appId":2,"appName":"Safari","isEnabled":false)"))
        << "else it would be on there, and off here, once it is added again";
    EXPECT_EQ(tables.macros.fetchAllMacros().size(), 1);
    select(safari);
    EXPECT_FALSE(view->viewModel.isAppShortcutEnabledForSelectedApp);
    EXPECT_TRUE(view->viewModel.appMacros().isEmpty());
}

TEST_F(ApplicationViewTest, TheDeviceLearnsThatTheLastApplicationIsDeleted) {
    for (const qint64 appId : {qint64(1), safari, word}) {
        select(appId);
        view->confirmDeleteApplication();
    }
    takeSent();
    EXPECT_TRUE(written.contains(toLine(ApplicationBTModel{"create", "ApplicationData", {{userId()}}})));
}

TEST_F(ApplicationViewTest, AnApplicationThatAnUpgradeHasRenamedOpensByBothNames) {
    const qint64 id = idOf("Zebra");
    tables.systemApps.insertNewApps(userId(), {{.id = id, .name = "Zebra"}});
    writeFile(entryOf("Zebra"), "[Desktop Entry]\nType=Application\nExec=true\nName=Okapi\n");
    applications.refresh();
    EXPECT_EQ(takeSent(), "SystemAppData");
    EXPECT_TRUE(written.contains("Okapi"));
    EXPECT_EQ(idOf("Okapi"), id);
    desktop.take();
    for (const char *name : {"Zebra", "Okapi"})
        launcher.open(name);
    settle();
    EXPECT_EQ(desktop.take(), QStringList({"launch Okapi", "launch Okapi"}));
}

TEST_F(ApplicationViewTest, AnUninstalledApplicationCanStillBeDeleted) {
    const qint64 id = idOf("Zebra");
    select(id);
    QDir().mkpath(Places::imageFolder());
    for (const QString &name : {appIconFileName(userId(), id), QString("%1_%2.png").arg(userId()).arg(id)})
        QFile(Places::imageFolder() + u'/' + name).open(QFile::WriteOnly);
    QFile::remove(entryOf("Zebra"));
    open();
    select(id);
    EXPECT_EQ(view->selectedApp.value()["name"], QString("App %1").arg(id));
    EXPECT_FALSE(view->hasTools);

    view->confirmDeleteApplication();
    const QString sent = takeSent();
    EXPECT_TRUE(sent.contains("ApplicationData") && sent.contains("ImageAllFileData")) << qPrintable(sent);
    EXPECT_FALSE(row(id));
    EXPECT_TRUE(QDir(Places::imageFolder()).isEmpty());

    view->grid.place("1_shortcut", 0);
    view->viewModel.restoreDefaultShortcuts();
    view->confirmDeleteApplication();
    EXPECT_EQ(takeSent(), "") << "nothing is selected";
}

TEST_F(ApplicationViewTest, ToolsAreSearchedAndPlacedWithPointerAndKeyboard) {
    TestWindow window(*this);
    window.click("Safari");
    window.click("Expand Tools/ Actions");
    view->toolSearch = " TAB";
    EXPECT_TRUE(each("name", view->tools).startsWith("New Tab,Close Tab"));
    view->toolSearch = " new";
    EXPECT_TRUE(window.find("No Results, Time to Create a New Shortcut"));
    view->toolSearch = "";

    window.click("New Tab");
    EXPECT_TRUE(view->isExpandedTools && view->isExpanded) << "a click stays on its tile";
    window.drag("New Tab", "Shortcut: Reload Page");
    EXPECT_EQ(grid(), "1 2 3 4 5 10") << "a tool that the grid has is not dragged";
    window.drag("Shortcut: New Tab", "Shortcut: Reload Page");
    EXPECT_EQ(grid(), "2 3 4 1 5 10");

    window.find(view->tools.all()[6]["name"].toString())->forceActiveFocus();
    window.press(Qt::Key_Insert);
    window.find("Shortcut: New Tab")->forceActiveFocus();
    window.press(Qt::Key_Up);
    window.press(Qt::Key_Right);
    EXPECT_EQ(grid(), "2 1 3 4 5 10 7");
    window.press(Qt::Key_Delete);
    EXPECT_EQ(grid(), "2 3 4 5 10 7");

    window.find(view->tools.all()[7]["name"].toString())->forceActiveFocus(Qt::TabFocusReason);
    window.press(Qt::Key_Return);
    EXPECT_EQ(grid(), "2 3 4 5 10 7 8");
}

TEST_F(ApplicationViewTest, RecordedKeysDoNotActInTheWindow) {
    TestWindow window(*this);
    select(idOf("Zebra"));
    window.click("Expand Macros");
    window.click("Create macro");
    EXPECT_EQ(window.focused(), "NAME IT");
    window.find("ENTER KEYSTROKES")->forceActiveFocus();
    window.press(Qt::Key_Space);
    for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Tab, Qt::Key_Escape, Qt::Key_Return})
        window.press(key);
    KeyCaptureModel &keys = view->macros.keys;
    EXPECT_EQ(keys.keyCodesText(), "49+48+53+36");

    ASSERT_TRUE(QTest::qWaitFor([&] { return window.find("NAME IT")->parentItem()->opacity() == 1; }, 60'000));
    window.click("Clear");
    window.press(Qt::Key_Control);
    EXPECT_TRUE(window.find("Control")) << "clearing does not end the recording";

    window.click("NAME IT");
    EXPECT_FALSE(keys.isCaptureEnabled());
    EXPECT_EQ(keys.keyCodesText(), "55");
    window.click("Applications section");
    EXPECT_FALSE(view->macros.isCreating);
}

TEST_F(ApplicationViewTest, AMacroIsMadeWithTheKeyboardAlone) {
    TestWindow window(*this);
    select(idOf("Zebra"));
    window.click("Expand Macros");
    window.click("Create macro");
    window.press(Qt::Key_A, "a");
    window.press(Qt::Key_Tab);
    window.press(Qt::Key_Return);
    for (const Qt::Key key : {Qt::Key_Control, Qt::Key_Control, Qt::Key_Space, Qt::Key_Space})
        window.press(key);
    EXPECT_EQ(window.focused(), "ENTER KEYSTROKES");
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Return})
        window.press(key);
    ASSERT_EQ(view->viewModel.appMacros().size(), 1);
    EXPECT_EQ(view->viewModel.appMacros()[0].mac, "55+49");
    EXPECT_EQ(window.focused(), "Create macro");
}
