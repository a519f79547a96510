/*
 * Plays the calendar sign-in from end to end: messages go in as the device would send them, and
 * the outcome is read from the lines sent back, the page given to the desktop, the web requests
 * and the secret store. The helpers send one message and take the replies at once, so a reply that
 * belongs to an earlier step shows up in the next check. Faults are set on the shared parts of the
 * fixture, and start() plays a new launch over the same secrets.
 */
#include "Calendar/CalendarTest.h"
#include "Platform/Files/Places.h"

#include <QCryptographicHash>
#include <QProcess>

#include <unistd.h>

using namespace testing;

namespace {

const QString savedToken = "google_calendar_refresh_token";

QByteArray status(const QByteArray &isVerified, const QByteArray &reason) {
    return R"({"dataType":"calenderVerificationStatus","method":"update","status":)" + isVerified + R"(,"reason":")" +
           reason + R"("})";
}

const QByteArray verified = status("true", "ok"), notVerified = status("false", "ok"),
                 reAuthNeeded = status("false", "reAuthNeeded");

// Looks for a part of the line, so "Response" also matches a calendarEventsResponse. The lambda
// keeps the pointer and not the text, so the text has to outlive the matcher, as literals do.
auto aMessage(const char *text) {
    return Truly([=](const QByteArray &line) { return line.contains(text); });
}

bool hasTokenFolder() { return QDir(Places::dataFolder() + "/GoogleCalendarToken").exists(); }

} // namespace

class SignInTest : public CalendarTest {
protected:
    QByteArrayList answersTo(const QString &dataType) {
        deviceSends(dataType, {{"startDate", "2026-03-28"}, {"endDate", "2026-03-29"}});
        return take();
    }
    QByteArrayList askStatus() { return answersTo("calenderVerificationStatus"); }
    QByteArrayList askEvents() { return answersTo("calendarEventsRequest"); }
    bool getsEvents() { return Value(askEvents(), ElementsAre(aMessage("calendarEventsResponse"))); }
};

TEST_F(SignInTest, RedeemsOnlyTheCodeThatComesWithItsOwnState) {
    deviceSends("calenderSyncTrigger");
    const QUrlQuery page = openedPage();
    EXPECT_EQ(page.queryItemValue("scope", QUrl::FullyDecoded), settings.scope);
    // No state, an empty one, a wrong one and a refusal without any: each gets 400 and must leave
    // the sign-in open, since allow(page) has to succeed below.
    for (const char *forged : {"code=evil", "code=evil&state=", "code=evil&state=guess", "error=access_denied"})
        EXPECT_EQ(comeBack(page, forged), 400) << forged;
    EXPECT_THAT(web.requests, IsEmpty());

    allow(page);
    EXPECT_THAT(take(), ElementsAre(aMessage("VerificationDone")));
    const QByteArray body = web.requests.value(0).body;
    // The code 4/a+b has to be percent-encoded, because a bare plus reads as a space in a form,
    // and a bare & in the secret would start a new field.
    EXPECT_TRUE(body.contains("&code=4%2Fa%2Bb&") && body.endsWith("&client_secret=secret%26%2B")) << body.constData();
    const QByteArray verifier = QUrlQuery(body).queryItemValue("code_verifier").toUtf8();
    // The challenge is the SHA-256 of the verifier in base64url, so decoding the one and hashing
    // the other must give equal bytes.
    EXPECT_EQ(QByteArray::fromBase64(page.queryItemValue("code_challenge").toUtf8(), QByteArray::Base64UrlEncoding),
              QCryptographicHash::hash(verifier, QCryptographicHash::Sha256));
    EXPECT_EQ(secrets.entries.value(savedToken), refreshToken);
    EXPECT_TRUE(hasTokenFolder());
    EXPECT_EQ(comeBack(page, "code=again&state=" + page.queryItemValue("state")), 0) << "the listener has gone";
}

TEST_F(SignInTest, NoOtherUserOfThisComputerCanCompleteIt) {
    if (getuid() != 0)
        GTEST_SKIP() << "Only root can become somebody else.";
    deviceSends("calenderSyncTrigger");
    const QUrlQuery page = openedPage();
    QProcess stranger;
    // Runs in the child between fork and exec. If the change of user fails, the child ends with
    // code 1 instead of going on as root, which would make the 403 below meaningless.
    stranger.setChildProcessModifier([] { setuid(65'534) == 0 || (_exit(1), false); });
    const QUrl listener(page.queryItemValue("redirect_uri", QUrl::FullyDecoded));
    // Bash opens the socket itself through /dev/tcp. The state is the right one, so a wrong state
    // can't be the cause of the 403, and cat ends when the listener closes the connection.
    const QString script =
        R"(exec 3<>/dev/tcp/127.0.0.1/%1; printf 'GET /?code=evil&state=%2 HTTP/1.1\r\n\r\n' >&3; cat <&3)";
    stranger.start("bash", {"-c", script.arg(listener.port()).arg(page.queryItemValue("state"))});
    EXPECT_TRUE(waitUntil([&] { return stranger.state() == QProcess::NotRunning; }));
    EXPECT_TRUE(stranger.readAll().startsWith("HTTP/1.1 403"));
    EXPECT_THAT(web.requests, IsEmpty());

    allow(page);
    EXPECT_THAT(take(), ElementsAre(aMessage("VerificationDone")));
}

TEST_F(SignInTest, OneThatFailsTellsTheDeviceNothingAndTheNextIsAFreshOne) {
    QSet<QString> drawn;
    // A refusal by the person, five minutes without an answer, a token request without a network,
    // and a store that takes no writes. The last two undo their fault, so the next round starts
    // without it.
    const std::function<void(const QUrlQuery &)> failures[] = {
        [&](auto &page) { comeBack(page, "error=access_denied&state=" + page.queryItemValue("state")); },
        [&](auto &) { clock.advance(5min); },
        [&](auto &page) { isOnline = false, allow(page), isOnline = true; },
        [&](auto &page) { secrets.writeError = "locked", allow(page), secrets.writeError.clear(); },
    };
    for (const auto &fail : failures) {
        deviceSends("calenderSyncTrigger");
        const QUrlQuery page = openedPage();
        drawn << page.queryItemValue("state") << page.queryItemValue("code_challenge");
        fail(page);
        EXPECT_EQ(comeBack(page, ""), 0);
        EXPECT_THAT(askStatus(), ElementsAre(notVerified));
    }
    // Four rounds with a state and a challenge each make 8 values; a smaller set means that one
    // was used again.
    EXPECT_EQ(drawn.size(), 8);

    desktop.error = "no browser";
    deviceSends("calenderSyncTrigger");
    EXPECT_EQ(comeBack(openedPage(), ""), 0);
}

TEST_F(SignInTest, ASecondTriggerTakesThePlaceOfTheFirstAndRequestsWaitForIt) {
    deviceSends("calenderSyncTrigger");
    const QUrlQuery first = openedPage();
    EXPECT_THAT(askEvents(), IsEmpty());
    deviceSends("calenderSyncTrigger");
    const QUrlQuery second = openedPage();
    EXPECT_THAT(askEvents(), IsEmpty());
    allow(first);
    EXPECT_THAT(take(), IsEmpty());
    allow(second);
    // The two requests made before the sign-in was complete are kept and answered after it, in
    // this order.
    EXPECT_THAT(take(), ElementsAre(aMessage("VerificationDone"), aMessage("Response"), aMessage("Response")));
}

TEST_F(SignInTest, OutlastsARestartAndRequestsThatComeTogetherShareOneRefresh) {
    signIn();
    start();
    EXPECT_THAT(web.requests, IsEmpty()) << "the launch asks nothing of the network";
    web.isSlow = true;
    // While the web is slow neither request can be answered, and the second has to wait for the
    // refresh of the first instead of starting its own.
    askEvents(), askEvents();
    web.isSlow = false;
    web.answerAll();
    settle();
    EXPECT_THAT(take(), SizeIs(2));
    EXPECT_THAT(answersTo("calenderSyncTrigger"), ElementsAre(aMessage("VerificationDone")));
    EXPECT_THAT(desktop.take(), IsEmpty());
    EXPECT_EQ(requestsTo("/token"), 1);
    EXPECT_THAT(askStatus(), ElementsAre(verified));

    isOnline = false;
    EXPECT_THAT(askStatus(), ElementsAre(status("false", "noInternet")));
}

TEST_F(SignInTest, RefreshesATokenThatHasRunOutBeforeTheRequestAndARefusedOneOnce) {
    signIn();
    clock.setNow(clock.now().addSecs(3600));
    EXPECT_TRUE(getsEvents());
    EXPECT_EQ(web.requests.size(), 2);

    accessToken = "another";
    EXPECT_TRUE(getsEvents()) << "the refresh token of the sign-in was kept";
    // The calendar refuses the old access token, a refresh fetches the new one, and the request is
    // repeated: three more.
    EXPECT_EQ(web.requests.size(), 2 + 3);

    calendarFault = {401};
    EXPECT_THAT(askEvents(), IsEmpty());
    EXPECT_EQ(web.requests.size(), 2 + 3 + 3);
}

TEST_F(SignInTest, ALostSessionIsToldOnce) {
    signIn();
    // The server now expects another refresh token than the stored one, so it refuses the session
    // for good.
    refreshToken += "-new";
    start();
    EXPECT_THAT(askEvents(), ElementsAre(reAuthNeeded));
    EXPECT_THAT(askEvents(), IsEmpty());
    EXPECT_THAT(askStatus(), ElementsAre(notVerified));
    EXPECT_THAT(secrets.entries, IsEmpty());
    EXPECT_FALSE(hasTokenFolder());

    signIn();
    tokenFault = {400, R"({"error":"unauthorized_client"})"}; // the settings name another client now
    start();
    EXPECT_THAT(askStatus(), ElementsAre(verified, reAuthNeeded)) << "the reminders find it out";
}

TEST_F(SignInTest, ASessionThatIsRefusedForGoodIsLostAlsoWhereTheStoreKeepsIt) {
    for (const QString writeError : {"", "locked"}) {
        signIn();
        secrets.writeError = writeError;
        refreshToken += "-new";
        // The device asks for nothing here; the passing time alone has to bring out the refusal.
        clock.advance(2h);
        EXPECT_THAT(take(), ElementsAre(reAuthNeeded));
        EXPECT_THAT(askStatus(), ElementsAre(notVerified));
        // With a write error the entry can't be removed and stays, yet the session counts as lost
        // and isn't tried again in the next ten minutes.
        EXPECT_EQ(secrets.entries.isEmpty(), writeError.isEmpty());
        web.requests.clear();
        clock.advance(10min);
        EXPECT_THAT(web.requests, IsEmpty());
        secrets.writeError.clear();
    }
    signIn();
}

TEST_F(SignInTest, NeitherAFailingServerNorAFailingStoreLosesTheSession) {
    signIn();
    const auto stored = secrets.entries;
    secrets.readError = "no store";
    start();
    EXPECT_THAT(askEvents(), IsEmpty());
    EXPECT_THAT(answersTo("calenderSyncTrigger"), IsEmpty());
    EXPECT_THAT(desktop.take(), IsEmpty());
    secrets.readError.clear();
    // No connection, a server error, and a success with an unreadable body: none of them says that
    // the token itself is refused, so the stored session must survive all three.
    for (const Web::Reply &fault : {Web::Reply{.error = "no network"}, {503}, {200, "<html>"}}) {
        tokenFault = fault;
        EXPECT_THAT(askEvents(), IsEmpty());
    }
    EXPECT_EQ(secrets.entries, stored);
    tokenFault.reset();
    EXPECT_TRUE(getsEvents());
}

TEST_F(SignInTest, ALockedStoreIsAskedOnceAndAgainOnlyWhenThePersonWantsTheCalendar) {
    signIn();
    secrets.isLocked = true;
    secrets.questions = 0;
    start();
    EXPECT_THAT(askStatus(), ElementsAre(notVerified));
    EXPECT_THAT(askEvents(), IsEmpty());
    EXPECT_EQ(secrets.questions, 1);

    QStringList reasons;
    QObject::connect(&bridge->manager, &GoogleCalendarManager::signInFailed,
                     [&](const QString &reason) { reasons += reason; });
    EXPECT_THAT(answersTo("calenderSyncTrigger"), IsEmpty());
    EXPECT_EQ(reasons, QStringList("locked"));
    EXPECT_THAT(desktop.take(), IsEmpty()) << "a page, though the new session couldn't be kept";
    EXPECT_EQ(secrets.questions, 2);
    secrets.isLocked = false;
    EXPECT_THAT(answersTo("calenderSyncTrigger"), ElementsAre(aMessage("VerificationDone")));
}

TEST_F(SignInTest, WithoutAClientIdNothingIsAskedOfAnybody) {
    settings = {};
    secrets.questions = 0;
    start();
    EXPECT_THAT(askStatus(), ElementsAre(notVerified));
    for (const char *dataType : {"calenderSyncTrigger", "calenderAlreadyVerifiedStatus", "calendarEventsRequest"})
        EXPECT_THAT(answersTo(dataType), IsEmpty());
    clock.advance(5min);
    EXPECT_THAT(web.requests, IsEmpty());
    EXPECT_THAT(desktop.take(), IsEmpty());
    EXPECT_EQ(secrets.questions, 0);
}

TEST_F(SignInTest, OpensNoPageThatOthersCouldRead) {
    // An address with http instead of https is enough to keep the page from being opened.
    settings.authorizationAddress = "http://account.example/authorize";
    start();
    deviceSends("calenderSyncTrigger");
    EXPECT_THAT(desktop.take(), IsEmpty());
}
