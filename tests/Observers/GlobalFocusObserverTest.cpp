#include "Observers/GlobalFocusObserver.h"
#include "ObserverTest.h"
#include "support/TestDatabase.h"
#include "support/TestPointerWatcher.h"
#include "support/TestRunningApplications.h"
#include "support/TestTextFocus.h"

class GlobalFocusObserverTest : public ObserverTest {
protected:
    GlobalFocusObserverTest() {
        constants.installedApps = {{.id = 999, .name = "Fine Browser"}, {.id = 5, .name = "Café Notes"}};
        constants.allSystemInstalledApp = {{.id = 1000, .name = "Paint"}, {.id = 999, .name = "Wrong list"}};
        userApplications.upsertAll({{7, {{.applicationId = 1000}, {.applicationId = 5}, {.applicationId = 999}}}});
        observer.startMonitoring();
        log.take();
    }

    void show(const QList<RunningApplication> &applications, qsizetype front = 0) {
        running.set(applications, front);
        settle();
    }
    void write(qint64 processId) {
        textFocus.set(processId);
        settle();
    }
    void click() {
        pointer.leftClicks.notify();
        settle();
    }
    // What the device was told since the last call, such as "Notes 5 shortcuts keyboard".
    QStringList told() {
        QStringList told;
        for (const QByteArray &line : take()) {
            const ApplicationCurrentData data = fromLine<CurrentApplicationDataModel>(line)->applicationCurrentData[0];
            told += data.applicationName + ' ' + QString::number(data.applicationId) +
                    (data.openShortcut ? " shortcuts" : "") + (data.openKeyboard ? " keyboard" : "");
        }
        return told;
    }

    static RunningApplication application(const QString &name, qint64 processId, bool isVisible = true) {
        return {.name = name, .identifier = name, .processId = processId, .hasVisibleWindow = isVisible};
    }
    const RunningApplication notes = application("CAFE notes", 11), terminal = application("Terminal", 12);

    TestDatabase file;
    DBCentralManager db{file.path};
    ApplicationDBManager userApplications{db};
    TestRunningApplications running;
    TestTextFocus textFocus;
    TestPointerWatcher pointer;
    GlobalFocusObserver observer{hub, clock, main, constants, userApplications, running, textFocus, pointer};
};

TEST_F(GlobalFocusObserverTest, TellsWhichApplicationIsInFront) {
    show({notes});
    EXPECT_EQ(take(),
              QList<QByteArray>({R"({"method":"trigger","dataType":"ApplicationCurrentData",)"
                                 R"("applicationCurrentData":[{"userId":7,"applicationId":5,)"
                                 R"("applicationName":"Café Notes","openShortcut":true,"openKeyboard":false}]})"}));
    const struct {
        const char *name, *told;
    } cases[] = {
        {"Paint", "Paint 1000 shortcuts"},
        {"Fine Browser (Private)", "Fine Browser 999 shortcuts"},
        {"Notes", "Café Notes 5 shortcuts"},
        {"Terminal", "Terminal 0"},
        {"", "Unknown 0"},
    };
    for (const auto &[name, expected] : cases) {
        show({application(name, 1)});
        EXPECT_EQ(told(), QStringList({expected})) << name;
    }

    RunningApplication calculator = application("Calculator", 13);
    calculator.categories = QStringList({"Calculator"});
    show({calculator});
    show({}, -1);
    EXPECT_EQ(told(), QStringList());

    constants.setCurrentUser({});
    show({application("Paint", 1)});
    EXPECT_EQ(told(), QStringList({"Paint 0"}));
}

TEST_F(GlobalFocusObserverTest, TrustsTheDesktopEntryMoreThanTheName) {
    constants.installedApps = {{.id = 6, .name = "Photoshop"},
                               {.id = 5, .name = "Editor", .iconPath = "/applications/edit.desktop"}};
    constants.allSystemInstalledApp = {
        {.id = 1001, .name = "Editor Settings", .iconPath = "/applications/settings.desktop"},
        {.id = 1002, .name = "Webcam Booth"}};
    userApplications.upsertAll({{7, {{.applicationId = 6}, {.applicationId = 5}, {.applicationId = 1002}}}});
    const struct {
        const char *name, *identifier, *told;
    } cases[] = {
        {"Photos", "photos", "Photos 0"},
        {"Web", "web", "Web 0"},
        {"Editor Beta", "editor-beta", "Editor 5 shortcuts"},
        {"Editor Settings", "settings", "Editor Settings 0"}, // here, but not the person's
        {"Bearbeiter", "edit", "Editor 5 shortcuts"},
    };
    for (const auto &[name, identifier, expected] : cases) {
        show({{.name = name, .identifier = identifier, .processId = 1, .hasVisibleWindow = true}});
        EXPECT_EQ(told(), QStringList({expected})) << name;
    }
}

TEST_F(GlobalFocusObserverTest, TellsTwoApplicationsOfOneNameApart) {
    constants.allSystemInstalledApp = {{.id = 1000, .name = "Memo (b)", .iconPath = "/applications/b.desktop"}};
    const RunningApplication first{
        .name = "Memo", .identifier = "a", .processId = 1, .hasVisibleWindow = true, .hasEntry = true};
    RunningApplication second = first;
    second.identifier = "b";
    show({first, second});
    show({first, second}, 1);
    EXPECT_EQ(told(), QStringList({"Memo 0", "Memo (b) 1000 shortcuts"}));
}

TEST_F(GlobalFocusObserverTest, OpensTheKeyboardForATerminalThatDoesNotTellWhatHasItsFocus) {
    RunningApplication silent = terminal;
    silent.categories = QStringList({"System", "TerminalEmulator"});
    show({silent, notes});
    show({silent, notes}, 1);
    EXPECT_EQ(told(), QStringList({"Terminal 0 keyboard", "Café Notes 5 shortcuts"}));
}

TEST_F(GlobalFocusObserverTest, OpensTheKeyboardAtOnceAndClosesItWhenTheFocusStaysAway) {
    show({terminal, notes});
    write(terminal.processId);
    EXPECT_EQ(told(), QStringList({"Terminal 0", "Terminal 0 keyboard"}));

    write(0);
    clock.advance(540ms);
    write(terminal.processId); // it came back
    clock.advance(2s);
    EXPECT_EQ(told(), QStringList());
    write(0);
    clock.advance(549ms);
    EXPECT_EQ(told(), QStringList());
    clock.advance(1ms);
    EXPECT_EQ(told(), QStringList({"Terminal 0"}));

    write(terminal.processId);
    show({terminal, notes}, 1); // another application is another matter
    EXPECT_EQ(told(), QStringList({"Terminal 0 keyboard", "Café Notes 5 shortcuts"}));
    clock.advance(2s);
    EXPECT_EQ(told(), QStringList());
}

TEST_F(GlobalFocusObserverTest, TellsOfAnotherApplicationOnceWhenItHasAnswered) {
    write(terminal.processId);
    show({terminal, notes});
    told();
    textFocus.hasAnswered = false;
    show({terminal, notes}, 1);
    textFocus.hasAnswered = true;
    write(notes.processId);
    EXPECT_EQ(told(), QStringList({"Café Notes 5 shortcuts keyboard"}));
    click();
    EXPECT_EQ(textFocus.asked, QList<qint64>({terminal.processId, notes.processId, notes.processId}));
}

TEST_F(GlobalFocusObserverTest, AsksAnApplicationAgainInAnotherOfItsWindows) {
    RunningApplication other = notes;
    other.windows += 5;
    for (const RunningApplication &front : {notes, notes, other})
        show({front});
    EXPECT_EQ(textFocus.asked, QList<qint64>({notes.processId, notes.processId}));
}

TEST_F(GlobalFocusObserverTest, LeavesTheDeviceAsItIsForAnApplicationWithoutAWindow) {
    show({terminal});
    write(terminal.processId);
    told();
    log.take();
    const RunningApplication hidden = application("Paint", 1, false);
    show({hidden});
    clock.advance(599ms);
    show({hidden});
    EXPECT_EQ(log.take(), QList<QByteArray>());
    clock.advance(1ms);
    show({hidden});
    EXPECT_EQ(log.take(), QList<QByteArray>({"🕳️ Paint is minimized or closed"}));
    EXPECT_EQ(told(), QStringList());
    show({application("Paint", 1)});
    EXPECT_EQ(told(), QStringList({"Paint 1000 shortcuts"}));
}

TEST_F(GlobalFocusObserverTest, TellsEachNewDeviceOnceWhatIsInFront) {
    show({terminal, notes});
    told();
    hub.setReceiverActive(ReceiverType::usb, false);
    show({terminal, notes}, 1);
    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    for (int device = 0; device < 2; ++device) {
        observer.tellAnew();
        click();
        clock.advance(1s);
        EXPECT_EQ(told(), QStringList({"Café Notes 5 shortcuts"}));
    }
}

TEST_F(GlobalFocusObserverTest, LooksAgainAtAClickButNeverRepeatsItself) {
    show({terminal});
    told();
    log.take();
    click();
    click();
    EXPECT_EQ(log.take(),
              QList<QByteArray>({"#####-----GlobalFocusObserver----⏭️ Skipping duplicate ApplicationCurrentData"}));
    constants.setCurrentUser(UserModel{.id = 8});
    clock.advance(151ms);
    click();
    EXPECT_TRUE(take().value(0).contains(R"("userId":8)"));
}
