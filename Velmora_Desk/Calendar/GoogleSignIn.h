#pragma once

#include "Calendar/BrowserSignIn.h"
#include "Platform/Network/WebClient.h"

class SecretStore;

// The session with the person's Google account: begun in the browser, kept in the desktop's secret store, refreshed
// when it has run out. No token leaves it but for that store and the service. On the main thread.
class GoogleSignIn {
public:
    using Done = std::function<void(const QString &error)>;

    GoogleSignIn(const CalendarSettings &settings, BrowserSignIn &browser, SecretStore &secrets, WebClient &web,
                 const Clock &clock);

    bool hasCurrentUser() const { return session.has_value(); }

    // Looks for a session in the store, if there is none yet. An error means that the store has failed, not that it
    // holds none. A locked store asks the person for its password: once, and again only when they ask for the calendar.
    void restorePreviousSignIn(bool isWanted, Done done);
    void signIn(Done done);
    void refreshTokensIfNeeded(Done done);

    // Sends a request in the person's name.
    void send(const Web::Request &request, WebClient::Done done);

    // Called when the account has refused the session for good, after it has been forgotten.
    std::function<void()> onSessionLost = [] {};

private:
    struct Session {
        QString refreshToken;
        QString accessToken;
        QDateTime expiry; // a date, since the clock of `Clock::elapsed` may stand while the computer sleeps
    };
    struct Tokens {
        Session session;
        QString error;
        bool isRefusedForGood = false;
    };

    void sendAuthorized(const Web::Request &request, bool mayRepeat, WebClient::Done done);
    void requestTokens(Web::Fields form, std::function<void(const Tokens &)> done);
    void finishRefresh(const Tokens &tokens);
    void forgetSession();

    const CalendarSettings &settings;
    BrowserSignIn &browser;
    SecretStore &secrets;
    WebClient &web;
    const Clock &clock;

    std::optional<Session> session;
    QString refusedToken;      // which a locked store may still hold
    bool isStoreKnown = false; // nothing is to be had from it without the person
    QList<Done> waitingForStore, waitingForRefresh;
};
