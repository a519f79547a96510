/*
 * Plays the calendar side of a device against the started program: the tests send JSON lines as
 * the device would, then wait for a piece of text in what the device receives or in the program's
 * console. The base fixture makes a profile and plugs the device in before anything starts, and
 * its tests call start() themselves. The derived fixture adds an account whose secret store can be
 * locked and unlocked between runs, with signIn() as the way in. Tests that quit and start again
 * keep the same data folder and device, so they show what survives a restart.
 */
#include "Base/Files.h"
#include "device/AnsweringDevice.h"
#include "Program.h"
#include "scenarios/driver/TestAccount.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDirIterator>

using namespace std::chrono_literals;

// The whole program, hidden as after a login, between a device and the desktop's real secret store and task list.
class CalendarTest : public testing::Test {
protected:
    CalendarTest() {
        program.makeProfile("Alice");
        device.plug();
    }

    // Waits for the first DateTimeData, so that a question asked afterwards meets a program that
    // is already talking to the device.
    void start() {
        program.start({"--at-login"});
        EXPECT_TRUE(isTold("DateTimeData"));
    }

    // The zero makes each look return at once; the waiting is left to eventually(), which repeats
    // the look.
    bool isTold(const QByteArray &text) {
        return eventually([&] { return device.expect(text, 0s); });
    }

    // The fields are bare JSON members without braces, and the comma appears only if there are
    // some: "calendarOpen" alone gives {"dataType":"calendarOpen"}, and with "eventId":"made" it
    // becomes {"dataType":"...","eventId":"made"}.
    void ask(const QByteArray &dataType, const QByteArray &fields = {}) {
        device.sendLine(R"({"dataType":")" + dataType + '"' + (fields.isEmpty() ? "" : ",") + fields + "}");
    }

    // The order matters: the device refers to the bus, and the program, declared last, is
    // destroyed and thereby killed first, while both still exist.
    VirtualBus bus;
    AnsweringDevice device{bus, "D1", {.isInStep = true}};
    Program program;
};

class CalendarAccountTest : public CalendarTest {
protected:
    // The store has to be open before the program starts, and VerificationDone has to arrive
    // before a test asks for events.
    void signIn() {
        account.unlockSecretStore();
        start();
        ask("calenderSyncTrigger");
        EXPECT_TRUE(isTold("VerificationDone"));
    }

    TestAccount account{program};
};

TEST_F(CalendarAccountTest, APersonSignsInOnceAndTheDeviceWorksWithTheirEvents) {
    signIn();
    ask("calendarEventCreate", R"("summary":"Dentist","date":"2031-05-06","startTime":"09:00","endTime":"10:00")");
    // The text runs across neighbouring fields, so it also fixes their order. The id "made" is the
    // one that the later update and deletion refer to.
    EXPECT_TRUE(isTold(R"(CreateResponse","method":"update","status":"success","eventId":"made")"));
    ask("calendarEventUpdate",
        R"("eventId":"made","summary":"Zahnärztin","date":"2031-05-06","startTime":"11:00","endTime":"11:30")");
    EXPECT_TRUE(isTold("calendarEventUpdateResponse"));

    // Put straight into the service's calendar, so the device hears of it only if the program
    // looks for coming events by itself. It lies outside the days requested below and so doesn't
    // count among their events.
    account.calendar.add("soon", "Dentist", QDateTime::currentDateTimeUtc().addSecs(20 * 60).toString(Qt::ISODate));
    for (int restarts = 0; restarts < 2; ++restarts) { // each refresh brings another refresh token
        EXPECT_TRUE(program.quit());
        start();
        ask("calenderVerificationStatus");
        EXPECT_TRUE(isTold(R"("status":true,"reason":"ok")"));
        ask("calendarEventsRequest", R"("startDate":"2031-05-06","endDate":"2031-05-07")");
        // The closing brackets belong to the text: the changed event has to be the last of the
        // list, and the console line below says that it is the only one.
        EXPECT_TRUE(isTold(R"("summary":"Zahnärztin","date":"2031-05-06","startTime":"11:00","endTime":"11:30"}]})"));
        EXPECT_TRUE(program.says("Got 1 event(s)"));
    }
    EXPECT_TRUE(isTold(R"("method":"reminder","events":[{"eventId":"soon")"));
    ask("calendarEventDelete", R"("eventId":"made","summary":"Zahnärztin")");
    EXPECT_TRUE(isTold("calendarEventDeleteResponse"));
    EXPECT_EQ(account.calendar.events.keys(), QStringList("soon"));
    EXPECT_TRUE(program.quit());

    // Each start appends to the same console file, so this covers all three runs.
    QByteArray written = program.console();
    // Checked before the files are added, because this rule is for the console alone. "Zahn" stops
    // short of the umlaut and so matches however that is encoded.
    EXPECT_FALSE(written.contains("Dentist") || written.contains("Zahn"));
    // Begins two folders above the data folder and takes hidden files too, so the search for
    // tokens goes beyond the database.
    for (QDirIterator files(program.dataFolder() + "/../..", QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         files.hasNext();)
        written += contentOf(files.next());
    // One sign-in and two restarts with two tokens each make 6. The count also keeps the loop
    // below from passing on an empty list.
    EXPECT_EQ(account.tokens.size(), 6);
    for (const QByteArray &token : account.tokens)
        EXPECT_FALSE(written.contains(token));
}

TEST_F(CalendarAccountTest, ALockedSecretStoreIsNoLostSession) {
    signIn();
    EXPECT_TRUE(program.quit());
    account.lockSecretStore();
    start();
    ask("calendarEventsRequest", R"("startDate":"2031-05-06","endDate":"2031-05-07")");
    EXPECT_TRUE(program.says("FetchCalendarEvents error"));
    EXPECT_TRUE(program.quit());

    account.unlockSecretStore();
    start();
    ask("calendarEventsRequest", R"("startDate":"2031-05-06","endDate":"2031-05-07")");
    EXPECT_TRUE(isTold("calendarEventsResponse"));
    // Looks just once, after the answer has come, since waiting for something that must not come
    // would only cost time.
    EXPECT_FALSE(device.expect("reAuthNeeded", 0s));
    EXPECT_TRUE(program.quit());
}

TEST_F(CalendarAccountTest, ADesktopWithoutSecretStoreAndTaskListSaysSo) {
    QProcess bareBus;
    bareBus.start("dbus-daemon", {"--config-file=" SCENARIOS "/../support/bare-bus.conf", "--print-address"});
    // The daemon prints its address as its first line. Without it the program would be given an
    // empty address, so the test stops here.
    ASSERT_TRUE(bareBus.waitForReadyRead());
    // Has to precede start(), which hands the environment to the process.
    program.environment.insert("DBUS_SESSION_BUS_ADDRESS", bareBus.readLine().trimmed());
    start();
    ask("calenderSyncTrigger");
    EXPECT_TRUE(program.says("the desktop's secret store can't be used"));
    EXPECT_TRUE(program.says("openAndLoadCalendar error"));
    ask("CalendarTaskData", R"("method":"create","calendarTaskDetails":[{"userId":1,"taskDetails":[)"
                            R"({"taskName":"Tea","taskDate":"2031-05-06","taskTime":"09:26"}]}])");
    EXPECT_TRUE(program.says("Failed to save reminder"));
    EXPECT_TRUE(program.quit());
    bareBus.terminate();
    bareBus.waitForFinished();
}

TEST_F(CalendarAccountTest, AServiceThatNeverAnswersHoldsUpNothing) {
    // Silent even before the sign-in, which still has to reach VerificationDone: only the requests
    // for events wait for this service.
    account.service.answer = WebServer::silence;
    signIn();
    ask("calendarEventsRequest", R"("startDate":"2031-05-06","endDate":"2031-05-07")");
    EXPECT_TRUE(eventually([&] { return account.service.requests.size() == 2; })) << "with that of the reminders";
    ask("calenderVerificationStatus");
    EXPECT_TRUE(isTold("noInternet"));
    EXPECT_TRUE(program.quit());
    EXPECT_FALSE(program.console().contains("no answer in time")) << "it has waited for none of them";
}

TEST_F(CalendarTest, WithoutAnAccountTasksReachTheTaskListAndTheCalendarOpens) {
    // The path in the command is relative, so the place where the file turns up shows in which
    // folder the program starts an application.
    program.installApplication("Almanac", "touch opened", "text/calendar");
    start();
    ask("calendarOpen");
    EXPECT_TRUE(eventually([] { return QFile::exists(QDir::homePath() + "/opened"); })) << "where a person's files lie";

    // The name holds all that has a meaning in iCalendar: a semicolon, a comma, a backslash and a
    // line break followed by what would end the task early. The second task is for user 2, while
    // only Alice has a profile, and must not arrive.
    ask("CalendarTaskData",
        R"("method":"create","calendarTaskDetails":[{"userId":1,"taskDetails":[)"
        R"({"taskName":"Tea; milk, \\ ä\r\nEND:VTODO","taskDate":"2031-05-06","taskTime":"09:26:53"}]},)"
        R"({"userId":2,"taskDetails":[{"taskName":"Not this","taskDate":"2031-05-06","taskTime":"09:26"}]}])");
    ASSERT_TRUE(program.says("Reminder added"));
    const QString evolution = "org.gnome.evolution.dataserver.";
    // A failed call has no arguments, and value(0) then gives an invalid variant, which turns into
    // an empty text or list and fails the size check below.
    const auto call = [&](const QString &path, const char *interface, const char *method, const QString &argument) {
        auto question = QDBusMessage::createMethodCall(evolution + "Calendar8", path, evolution + interface, method);
        return QDBusConnection::sessionBus().call(question << argument).arguments().value(0);
    };
    const QString list =
        call("/org/gnome/evolution/dataserver/CalendarFactory", "CalendarFactory", "OpenTaskList", "system-task-list")
            .toString();
    // "#t" is the query that matches each object in the list.
    const QStringList tasks = call(list, "Calendar", "GetObjectList", "#t").toStringList();
    ASSERT_EQ(tasks.size(), 1);
    // Whole lines are compared, so the break in the name has to be written as \n within SUMMARY.
    // The seconds are dropped: 09:26:53 becomes 092600.
    for (const char *line : {R"(SUMMARY:Tea\; milk\, \\ ä\nEND:VTODO)", "DUE:20310506T092600", "PRIORITY:1"})
        EXPECT_TRUE(tasks[0].split("\r\n").contains(line)) << line << " in " << qUtf8Printable(tasks[0]);
    EXPECT_TRUE(program.quit());
}
