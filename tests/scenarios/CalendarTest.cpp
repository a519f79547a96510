#include "Calendar/TestCalendar.h"
#include "device/AnsweringDevice.h"
#include "Platform/DBus.h"
#include "Program.h"
#include "support/WebService.h"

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

    void start() {
        program.start({"--at-login"});
        EXPECT_TRUE(isTold("DateTimeData"));
    }

    bool isTold(const QByteArray &text) {
        return eventually([&] { return device.expect(text, 0s); });
    }

    void ask(const QByteArray &dataType, const QByteArray &fields = {}) {
        device.sendLine(R"({"dataType":")" + dataType + '"' + (fields.isEmpty() ? "" : ",") + fields + "}");
    }

    VirtualBus bus;
    AnsweringDevice device{bus, "D1", {.isInStep = true}};
    Program program;
};

// With an account, a calendar, and a browser whose person agrees to everything.
class CalendarAccountTest : public CalendarTest {
protected:
    CalendarAccountTest() {
        account.start("node", {ACCOUNT_SERVER});
        EXPECT_TRUE(eventually([&] { return account.canReadLine(); })) << account.readAllStandardError().constData();
        const QString accountAddress = "http://127.0.0.1:" + QString(account.readLine().trimmed());
        program.setSettings({{"oauthClientId", "velmora"},
                             {"oauthAuthorizationAddress", QString(accountAddress + "/authorize")},
                             {"oauthTokenAddress", QString(accountAddress + "/token")},
                             {"calendarServiceAddress", service.address("/calendar/v3")},
                             {"connectivityProbeAddress", service.address("/generate_204")}});
        program.installApplication("Browser", R"x(node -e "fetch(process.argv[1])" %u)x", "x-scheme-handler/http");
        service.answer = [this](const WebService::Request &request) { return answer(request); };
    }
    ~CalendarAccountTest() override {
        for (QProcess *process : {&account, &keyring}) {
            process->terminate();
            process->waitForFinished();
        }
    }

    void unlockSecretStore() {
        keyring.start("gnome-keyring-daemon", {"--foreground", "--unlock", "--components=secrets"});
        keyring.write("password");
        keyring.closeWriteChannel();
        EXPECT_TRUE(eventually([] {
            const QString bus = "org.freedesktop.DBus";
            return DBus::ask(QDBusConnection::sessionBus(), bus, "/", bus, "NameHasOwner", {"org.freedesktop.secrets"})
                .toBool();
        }));
    }

    void signIn() {
        unlockSecretStore();
        start();
        ask("calenderSyncTrigger");
        EXPECT_TRUE(isTold("VerificationDone"));
    }

    WebService::Answer answer(const WebService::Request &request) {
        if (request.target == "/generate_204")
            return {204};
        while (account.canReadLine() || account.waitForReadyRead(0))
            tokens += account.readLine().trimmed().split(' ');
        if (!tokens.contains(request.headers["authorization"].mid(qstrlen("Bearer "))))
            return {401};
        const auto [status, body] = calendar.answer(request.method, QUrl::fromEncoded(request.target), request.body);
        return {status, body};
    }

    QProcess account, keyring;
    QByteArrayList tokens;
    WebService service;
    TestCalendar calendar;
};

TEST_F(CalendarAccountTest, APersonSignsInOnceAndTheDeviceWorksWithTheirEvents) {
    signIn();
    ask("calendarEventCreate", R"("summary":"Dentist","date":"2031-05-06","startTime":"09:00","endTime":"10:00")");
    EXPECT_TRUE(isTold(R"(CreateResponse","method":"update","status":"success","eventId":"made")"));
    ask("calendarEventUpdate",
        R"("eventId":"made","summary":"Zahnärztin","date":"2031-05-06","startTime":"11:00","endTime":"11:30")");
    EXPECT_TRUE(isTold("calendarEventUpdateResponse"));

    calendar.add("soon", "Dentist", QDateTime::currentDateTimeUtc().addSecs(20 * 60).toString(Qt::ISODate));
    for (int restarts = 0; restarts < 2; ++restarts) { // each refresh brings another refresh token
        EXPECT_TRUE(program.quit());
        start();
        ask("calenderVerificationStatus");
        EXPECT_TRUE(isTold(R"("status":true,"reason":"ok")"));
        ask("calendarEventsRequest", R"("startDate":"2031-05-06","endDate":"2031-05-07")");
        EXPECT_TRUE(isTold(R"("summary":"Zahnärztin","date":"2031-05-06","startTime":"11:00","endTime":"11:30"}]})"));
        EXPECT_TRUE(program.says("Got 1 event(s)"));
    }
    EXPECT_TRUE(isTold(R"("method":"reminder","events":[{"eventId":"soon")"));
    ask("calendarEventDelete", R"("eventId":"made","summary":"Zahnärztin")");
    EXPECT_TRUE(isTold("calendarEventDeleteResponse"));
    EXPECT_EQ(calendar.events.keys(), QStringList("soon"));
    EXPECT_TRUE(program.quit());

    QByteArray written = program.console();
    EXPECT_FALSE(written.contains("Dentist") || written.contains("Zahn"));
    for (QDirIterator files(program.dataFolder() + "/../..", QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         files.hasNext();) {
        QFile file(files.next());
        written += file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    EXPECT_EQ(tokens.size(), 6);
    for (const QByteArray &token : tokens)
        EXPECT_FALSE(written.contains(token));
}

TEST_F(CalendarAccountTest, AServiceThatNeverAnswersHoldsUpNothing) {
    service.answer = [](const auto &) { return WebService::Answer{0}; };
    signIn();
    ask("calendarEventsRequest", R"("startDate":"2031-05-06","endDate":"2031-05-07")");
    EXPECT_TRUE(eventually([&] { return service.requests.size() == 2; })) << "with that of the reminders";
    ask("calenderVerificationStatus");
    EXPECT_TRUE(isTold("noInternet"));
    EXPECT_TRUE(program.quit());
    EXPECT_FALSE(program.console().contains("no answer in time")) << "it has waited for none of them";
}

TEST_F(CalendarTest, WithoutAnAccountTasksReachTheTaskListAndTheCalendarOpens) {
    const QString opened = program.dataFolder() + "/opened";
    program.installApplication("Almanac", "touch " + opened, "text/calendar");
    start();
    ask("calendarOpen");
    EXPECT_TRUE(eventually([&] { return QFile::exists(opened); }));

    ask("CalendarTaskData",
        R"("method":"create","calendarTaskDetails":[{"userId":1,"taskDetails":[)"
        R"({"taskName":"Tea; milk, \\ ä\r\nEND:VTODO","taskDate":"2031-05-06","taskTime":"09:26:53"}]},)"
        R"({"userId":2,"taskDetails":[{"taskName":"Not this","taskDate":"2031-05-06","taskTime":"09:26"}]}])");
    ASSERT_TRUE(program.says("Reminder added"));
    const QString evolution = "org.gnome.evolution.dataserver.";
    const auto call = [&](const QString &path, const char *interface, const char *method, const QString &argument) {
        auto question = QDBusMessage::createMethodCall(evolution + "Calendar8", path, evolution + interface, method);
        return QDBusConnection::sessionBus().call(question << argument).arguments().value(0);
    };
    const QString list =
        call("/org/gnome/evolution/dataserver/CalendarFactory", "CalendarFactory", "OpenTaskList", "system-task-list")
            .toString();
    const QStringList tasks = call(list, "Calendar", "GetObjectList", "#t").toStringList();
    ASSERT_EQ(tasks.size(), 1);
    for (const char *line : {R"(SUMMARY:Tea\; milk\, \\ ä\nEND:VTODO)", "DUE:20310506T092600", "PRIORITY:1"})
        EXPECT_TRUE(tasks[0].split("\r\n").contains(line)) << line << " in " << qUtf8Printable(tasks[0]);
    EXPECT_TRUE(program.quit());
}
