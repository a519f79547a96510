/*
 * Holds the account session and attaches its access token to requests. A session comes from the
 * secret store or from a browser sign-in, whose code `requestTokens` exchanges; the same method
 * serves refreshes, which end in `finishRefresh`. Callers that arrive during a store read or a
 * refresh are collected in `waitingForStore` and `waitingForRefresh`, so one operation answers
 * them together. A refusal for good drops the session and calls `onSessionLost` before the waiting
 * callers hear of it.
 */
#include "Calendar/GoogleSignIn.h"

#include "Base/Log.h"
#include "Platform/Session/SecretStore.h"

#include <QJsonDocument>
#include <QJsonObject>

namespace {

const QString tokenKey = "google_calendar_refresh_token";
constexpr auto longestRequest = 30s;
constexpr qint64 usualLifetime = 3600, lifetimeMargin = 60; // seconds, of an access token
constexpr int unauthorized = 401;

void logFailure(const SecretStore::Answer &answer) {
    if (!answer.error.isEmpty())
        logLine("❌ [Calendar] The stored session is out of date: ", answer.error);
}

} // namespace

GoogleSignIn::GoogleSignIn(const CalendarSettings &settings, BrowserSignIn &browser, SecretStore &secrets,
                           WebClient &web, const Clock &clock)
    : settings(settings), browser(browser), secrets(secrets), web(web), clock(clock) {}

// Ends at once, without an error, when there is nothing to look up; callers therefore have to ask
// `hasCurrentUser` whether a session came of it.
void GoogleSignIn::restorePreviousSignIn(bool isWanted, Done done) {
    if (session || !settings.canSignIn() || (isStoreKnown && !isWanted))
        return done({});
    waitingForStore += std::move(done);
    // The first caller starts the read, and later ones only join the list.
    if (waitingForStore.size() > 1)
        return;
    secrets.read(tokenKey, [this](const SecretStore::Answer &stored) {
        // A locked store counts as known, so that silent lookups don't bring up its password
        // prompt again. After another failure it stays unknown, and the next lookup reads again.
        isStoreKnown = stored.error.isEmpty() || stored.isLocked;
        const QString token = stored.secret.value_or(QString());
        // A sign-in may have finished during the read, and its newer session must not be
        // overwritten. The restored one has no access token, so its first use leads to a refresh.
        if (!session && !token.isEmpty() && token != refusedToken)
            session = Session{.refreshToken = token};
        // The list is emptied before the calls, so a callback that looks again starts a new read
        // instead of growing the list being walked.
        for (const Done &done : std::exchange(waitingForStore, {}))
            done(stored.error);
    });
}

void GoogleSignIn::signIn(Done done) {
    const auto keep = [this, done](const Tokens &tokens) {
        if (!tokens.error.isEmpty())
            return done(tokens.error);
        // The session is taken up only once its refresh token is stored. If the write fails, the
        // caller gets the error and `session` stays as it was.
        secrets.write(tokenKey, tokens.session.refreshToken, [this, done, tokens](const auto &stored) {
            if (stored.error.isEmpty())
                session = tokens.session;
            done(stored.error);
        });
    };
    browser.begin([this, done, keep](const BrowserSignIn::Grant &grant) {
        if (!grant.error.isEmpty())
            return done(grant.error);
        requestTokens({{"grant_type", "authorization_code"},
                       {"code", grant.code},
                       {"code_verifier", grant.verifier},
                       {"redirect_uri", grant.redirectAddress}},
                      keep);
    });
}

void GoogleSignIn::refreshTokensIfNeeded(Done done) {
    if (!session)
        return done("not signed in");
    // `expiry` already lies a margin before the real end, so a plain comparison is enough.
    if (!session->accessToken.isEmpty() && clock.now() < session->expiry)
        return done({});
    waitingForRefresh += std::move(done);
    if (waitingForRefresh.size() > 1)
        return;
    // Without a refresh token the session lasts as long as its first access token. After that it
    // is treated like one the account has refused, and forgotten.
    if (session->refreshToken.isEmpty())
        return finishRefresh({.error = "the session has run out", .isRefusedForGood = true});
    requestTokens({{"grant_type", "refresh_token"}, {"refresh_token", session->refreshToken}},
                  [this](const Tokens &tokens) { finishRefresh(tokens); });
}

void GoogleSignIn::send(const Web::Request &request, WebClient::Done done) {
    sendAuthorized(request, true, std::move(done));
}

void GoogleSignIn::sendAuthorized(const Web::Request &request, bool mayRepeat, WebClient::Done done) {
    refreshTokensIfNeeded([=, this](const QString &error) {
        if (!error.isEmpty())
            return done({.error = error});
        // Kept to recognise, when the reply comes, whether the session still has the token that
        // this request was sent with.
        const QString token = session->accessToken;
        // The header goes on a copy: `request` must stay without it, or the repeat would carry two
        // Authorization headers.
        Web::Request authorized = request;
        authorized.headers.emplaceBack("Authorization", "Bearer " + token.toUtf8());
        authorized.timeout = longestRequest;
        web.send(authorized, [=, this](const Web::Reply &reply) {
            // A 401 is retried once with a fresh token; a second one goes to the caller. If two
            // requests fail with token A, the first clears it and refreshes to B, and the second
            // finds B in place and repeats with that.
            if (reply.status != unauthorized || !mayRepeat)
                return done(reply);
            if (session && session->accessToken == token) // else another request has refreshed it already
                session->accessToken.clear();
            sendAuthorized(request, false, done);
        });
    });
}

void GoogleSignIn::requestTokens(Web::Fields form, std::function<void(const Tokens &)> done) {
    form.emplaceBack("client_id", settings.clientID);
    if (!settings.clientSecret.isEmpty())
        form.emplaceBack("client_secret", settings.clientSecret);
    const Web::Request request{.method = "POST",
                               .url = QUrl(settings.tokenAddress),
                               .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                               .body = Web::formEncoded(form),
                               .timeout = longestRequest};
    // `asked` is taken before the request leaves, so time spent on the way shortens the assumed
    // lifetime and never lengthens it.
    web.send(request, [done, asked = clock.now().toUTC()](const Web::Reply &reply) {
        if (!reply.error.isEmpty())
            return done({.error = reply.error});
        const QJsonObject answer = QJsonDocument::fromJson(reply.body).object();
        const QString accessToken = answer["access_token"].toString(), refusal = answer["error"].toString();
        // A body that is not a JSON object reads as an empty one and ends here as well, for want
        // of an access token.
        if (!reply.isSuccess() || accessToken.isEmpty())
            return done({.error = QString("no token was given (HTTP %1) %2").arg(reply.status).arg(refusal).trimmed(),
                         // "unauthorized_client": the token was given to another client.
                         .isRefusedForGood = refusal == "invalid_grant" || refusal == "unauthorized_client"});
        // A missing or non-integer lifetime counts as 3600 seconds, which puts the expiry 3600 -
        // 60 = 3540 seconds after `asked`.
        const qint64 lifetime = answer["expires_in"].toInt(usualLifetime);
        done({{answer["refresh_token"].toString(), accessToken, asked.addSecs(lifetime - lifetimeMargin)}});
    });
}

void GoogleSignIn::finishRefresh(const Tokens &tokens) {
    const QList<Done> waiting = std::exchange(waitingForRefresh, {});
    // Only a refusal for good ends the session. After other errors, such as a lost network, it
    // stays, and a later call can try again.
    if (tokens.isRefusedForGood) {
        forgetSession();
    } else if (tokens.error.isEmpty()) {
        // An answer to a refresh may leave out the refresh token. The old one then stays in use,
        // and the store is written only when the token has really changed.
        const QString before = std::exchange(*session, tokens.session).refreshToken;
        if (session->refreshToken.isEmpty())
            session->refreshToken = before;
        if (session->refreshToken != before)
            secrets.write(tokenKey, session->refreshToken, logFailure);
    }
    for (const Done &done : waiting)
        done(tokens.error);
}

void GoogleSignIn::forgetSession() {
    // Remembered because the removal below may fail; `restorePreviousSignIn` would otherwise pick
    // the same refused token up again.
    refusedToken = std::exchange(session, std::nullopt)->refreshToken;
    secrets.remove(tokenKey, [](const SecretStore::Answer &answer) {
        answer.error.isEmpty() ? logLine("⚠️ [Calendar] Cleared stale token") : logFailure(answer);
    });
    onSessionLost();
}
