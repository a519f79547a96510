#pragma once

#include "Base/MainQueue.h"
#include "Calendar/CalendarBridge.h"
#include "Calendar/TestCalendar.h"
#include "Hub/DataCentralManager.h"
#include "Persistence/CalendarReminderDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDatabase.h"
#include "support/TestDesktopActions.h"
#include "support/TestSecretStore.h"
#include "support/TestWebClient.h"

#include <gmock/gmock.h>

// The whole calendar between a device and an account, on 28 March 2026 at eight in Berlin: the day before summer time.
// No title and no token may reach the console.
class CalendarTest : public testing::Test {
protected:
    CalendarTest();
    ~CalendarTest() override;

    // The program starts, or starts again, with the device attached.
    void start();
    void setDeviceAttached(bool isAttached);
    static void setTimeZone(const char *name);

    void deviceSends(const QString &dataType, QJsonObject fields = {});
    // What the device was sent since the last call.
    QByteArrayList take() { return std::exchange(sent, {}); }

    // The query of the one page that was opened since the last call.
    QUrlQuery openedPage();
    // The browser comes back from that page. Returns the HTTP status that it gets, or 0 when nobody listens.
    int comeBack(const QUrlQuery &page, const QString &query);
    void allow(const QUrlQuery &page) { comeBack(page, "code=4%2Fa%2Bb&state=" + page.queryItemValue("state")); }
    // Goes through a whole first sign-in, which starts the reminders.
    void signIn();

    qsizetype requestsTo(const QString &path) const;

    // The account.
    TestCalendar calendar;
    bool isOnline = true;
    QString accessToken;                  // the only one that the account accepts
    QString refreshToken = "secret-long"; // the same
    int tokensGiven = 0;
    std::optional<Web::Reply> calendarFault, tokenFault;

    CalendarSettings settings{.clientID = "client",
                              .clientSecret = "secret&+",
                              .authorizationAddress = "https://account.example/authorize",
                              .tokenAddress = "https://account.example/token",
                              .scope = "https://account.example/auth/calendar",
                              .serviceAddress = "https://account.example/calendar/v3",
                              .probeAddress = "https://account.example/generate_204"};
    CapturedLog log;
    TestClock clock;
    MainQueue main;
    TestWebClient web{main};
    TestSecretStore secrets{main};
    TestDesktopActions desktop;
    const TestDatabase file;
    DBCentralManager db{file.path};
    CalendarReminderDBManager repository{db, clock};
    DataCentralManager hub{main, [this](const QByteArray &text) { sent += text; }};
    std::unique_ptr<CalendarBridge> bridge;

private:
    Web::Reply answer(const Web::Request &request);
    Web::Reply giveTokens(const QUrlQuery &form);

    QByteArrayList sent;
};
