/*
 * Plays both ends of the calendar: the device, whose messages go in through the hub, and the
 * account, whose web replies come from answer(). What the bridge sends to the device gathers until
 * take() fetches it. A page that it opens is read with openedPage() and finished with comeBack(),
 * over a real socket. The constructor leaves the device attached; signIn() then goes through the
 * whole exchange.
 */
#include "Calendar/CalendarTest.h"

#include <QTcpSocket>

CalendarTest::CalendarTest() {
    setTimeZone("Europe/Berlin");
    clock.setNow(QDateTime(QDate(2026, 3, 28), QTime(8, 0)));
    web.answer = [this](const Web::Request &request) { return answer(request); };
    start();
}

CalendarTest::~CalendarTest() {
    settle();
    // Both tokens begin with "secret-" and the usual title is "Dentist", so either word in the log
    // is a leak. The settle() before it brings in the last lines.
    for (const QByteArray &line : log.take())
        EXPECT_FALSE(line.contains("secret-") || line.contains("Dentist")) << line.constData();
}

void CalendarTest::start() {
    settle();
    // The old bridge has to go first: the next line alone would build the new one while the old
    // still lived on the same hub.
    bridge.reset();
    bridge.reset(new CalendarBridge{settings, hub, repository, secrets, web, desktop, clock, main, main});
    bridge->manager.restorePreviousSignIn();
    setDeviceAttached(true);
}

void CalendarTest::setDeviceAttached(bool isAttached) {
    hub.setReceiverActive(ReceiverType::usb, isAttached);
    settle();
}

void CalendarTest::setTimeZone(const char *name) { qputenv("TZ", name); }

void CalendarTest::deviceSends(const QString &dataType, QJsonObject fields) {
    fields["dataType"] = dataType;
    hub.processReceivedMessage(QJsonDocument(fields).toJson(QJsonDocument::Compact));
    settle();
}

QUrlQuery CalendarTest::openedPage() {
    const QStringList asked = desktop.take();
    EXPECT_EQ(asked.size(), 1);
    // The record is an action, a space and the address, so everything after the first space is
    // taken.
    return QUrlQuery(QUrl(asked.value(0).section(' ', 1)));
}

int CalendarTest::comeBack(const QUrlQuery &page, const QString &query) {
    const QUrl listener(page.queryItemValue("redirect_uri", QUrl::FullyDecoded));
    QTcpSocket browser;
    browser.connectToHost(listener.host(), listener.port());
    if (!browser.waitForConnected())
        return 0;
    browser.write("GET /?" + query.toUtf8() + " HTTP/1.1\r\nHost: here\r\n\r\n");
    EXPECT_TRUE(waitUntil([&] { return browser.state() == QTcpSocket::UnconnectedState; }));
    clock.advance(0s);
    // The status is the second word: 200 in "HTTP/1.1 200 OK".
    return browser.bytesAvailable() ? browser.readAll().split(' ').value(1).toInt() : 0;
}

void CalendarTest::signIn() {
    deviceSends("calenderSyncTrigger");
    allow(openedPage());
    EXPECT_THAT(take(), testing::ElementsAre(
                            R"({"dataType":"calenderSyncTrigger","method":"update","action":"VerificationDone"})"));
    web.requests.clear();
}

qsizetype CalendarTest::requestsTo(const QString &path) const {
    return std::ranges::count(web.requests, path, [](const Web::Request &request) { return request.url.path(); });
}

Web::Reply CalendarTest::answer(const Web::Request &request) {
    if (!isOnline)
        return {.error = "no network"};
    if (request.url.path() == "/generate_204")
        return {204};
    // Comes before the check of the access token, which a request for tokens has yet to earn.
    if (request.url.path() == "/token")
        return tokenFault ? *tokenFault : giveTokens(QUrlQuery(request.body));
    if (calendarFault)
        return *calendarFault;
    if (!request.headers.contains(std::pair<QByteArray, QByteArray>("Authorization", "Bearer " + accessToken.toUtf8())))
        return {401};
    const auto [status, body] = calendar.answer(request.method, request.url, request.body);
    return {status, body};
}

// Like Google, gives no new refresh token when a session is refreshed.
Web::Reply CalendarTest::giveTokens(const QUrlQuery &form) {
    const bool isRefresh = form.queryItemValue("grant_type") == "refresh_token";
    if (isRefresh && form.queryItemValue("refresh_token") != refreshToken)
        return {400, R"({"error":"invalid_grant"})"};
    // Replaces the one token that is accepted: after secret-2 is given, secret-1 gets 401.
    accessToken = "secret-" + QString::number(++tokensGiven);
    QJsonObject tokens{{"access_token", accessToken}, {"expires_in", 3600}};
    if (!isRefresh)
        tokens["refresh_token"] = refreshToken;
    return {200, QJsonDocument(tokens).toJson()};
}
