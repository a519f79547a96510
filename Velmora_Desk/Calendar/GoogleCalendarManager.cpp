/*
 * Answers the device's questions about the calendar sign-in and brings the calendar service to
 * readiness for whoever needs it. Work passes from `ensureService` to `initializeServiceInternal`,
 * which tries a held session, then the secret store, then, for an interactive call, the browser;
 * `completingSession` marks success. `isServiceReady` and `initTask` are shared by these steps, so
 * callers join a run under way. When `GoogleSignIn` loses its session, the flag falls and the
 * device is told to sign in again.
 */
#include "Calendar/GoogleCalendarManager.h"

#include "Calendar/GoogleSignIn.h"
#include "Hub/DataCentralManager.h"
#include "Models/CalendarRequests.h"
#include "Platform/Files/Places.h"

#include <QDir>

namespace {

const QString tokenFolderName = "GoogleCalendarToken";
constexpr auto longestProbe = 3s;

// An empty folder that exists while somebody is signed in.
QDir tokenFolder() { return QDir(Places::dataFolder() + '/' + tokenFolderName); }

} // namespace

// `service` is declared first and so is built first. Its arguments are the constructor's
// parameters, not the members of the same names, which are not yet set at that point.
GoogleCalendarManager::GoogleCalendarManager(const CalendarSettings &settings, DataCentralManager &hub,
                                             GoogleSignIn &signIn, WebClient &web)
    : service(settings.serviceAddress, signIn), settings(settings), hub(hub), signIn(signIn), web(web) {
    hub.onMain("calenderSyncTrigger", [this](const Message &) { openAndLoadCalendar(); });
    hub.onMain("calenderVerificationStatus",
               [this](const Message &) { sendVerificationStatus([this] { announceDeviceIfVerified(); }); });
    hub.onMain("calenderAlreadyVerifiedStatus", [this](const Message &) { announceDeviceIfVerified(); });
    // With the flag down, the next `ensureService` starts a new run instead of reporting a service
    // that has no session behind it.
    signIn.onSessionLost = [this] {
        isServiceReady = false;
        sendReAuthNeeded();
    };
}

void GoogleCalendarManager::restorePreviousSignIn() {
    signIn.restorePreviousSignIn(false, [this](const QString &) {
        logLine("✅ [Calendar] Previous sign-in restored: ", signIn.hasCurrentUser());
    });
}

// A waiter does not inherit the result of the run it waited for: it calls `ensureService` again
// with its own arguments. So an interactive caller that waited for a failed silent run still gets
// its turn at the browser.
void GoogleCalendarManager::ensureService(bool interactive, Done done) {
    if (isServiceReady)
        return done({});
    if (initTask)
        return initTask->append([=, this] { ensureService(interactive, done); });

    // Set before the work starts, since that may finish at once, as it does without a client ID.
    // The local `task` keeps this run's waiters reachable even after `initTask` has been given up
    // or replaced.
    const auto task = initTask = std::make_shared<QList<Next>>();
    initializeServiceInternal(interactive, [=, this](const QString &error) {
        if (!error.isEmpty())
            logLine("❌ [Calendar] initializeServiceInternal error: ", error);
        if (initTask == task) { // the device may have asked for a new one meanwhile
            initTask.reset();
            if (interactive && !error.isEmpty())
                Q_EMIT signInFailed(error);
        }
        // Judged by the flag, not by `error`: a silent run that finds no stored session ends
        // without an error and yet without a service.
        done(isServiceReady ? "" : "Failed to initialize Google Calendar service");
        for (const Next &waiter : std::as_const(*task))
            waiter();
    });
}

// Lowering the flag forces a full run even when the service was ready, and letting go of
// `initTask` keeps this request from queueing behind a silent run. The waiters of that earlier run
// are still called when it ends.
void GoogleCalendarManager::openAndLoadCalendar() {
    isServiceReady = false;
    initTask.reset();
    ensureService(true, [this](const QString &error) {
        error.isEmpty() ? sendVerificationDone() : logLine("❌ [Calendar] openAndLoadCalendar error: ", error);
    });
}

// A held or restored session goes through `refreshTokensIfNeeded` before it counts as ready, so a
// stored token that the account no longer accepts is noticed here and not at the first query.
void GoogleCalendarManager::initializeServiceInternal(bool interactive, Done done) {
    if (!settings.canSignIn())
        return done("there is no oauthClientId in the settings");
    const Done resume = completingSession("Session restored and token refreshed", done);
    if (signIn.hasCurrentUser())
        return signIn.refreshTokensIfNeeded(resume);

    // `interactive` also tells the store lookup that the person wants this, which lets it read
    // again a store that an earlier lookup has already settled.
    signIn.restorePreviousSignIn(interactive, [=, this](const QString &error) {
        if (signIn.hasCurrentUser()) {
            logLine("✅ [Calendar] Restored from keychain");
            return signIn.refreshTokensIfNeeded(resume);
        }
        logLine("⚠️ [Calendar] Keychain restore failed: ", error.isEmpty() ? "no session is stored" : error);
        if (interactive && error.isEmpty()) // a store that fails could not keep a new session
            return signIn.signIn(completingSession("New sign-in completed", done));
        done(error);
    });
}

// What to do after a sign-in or a refresh, before `done`.
GoogleCalendarManager::Done GoogleCalendarManager::completingSession(const char *how, Done done) {
    // An error goes straight to `done` and leaves the flag and the folder untouched.
    return [=, this](const QString &error) {
        if (!error.isEmpty())
            return done(error);
        logLine("✅ [Calendar] ", how);
        isServiceReady = true;
        // The path "." makes the folder itself, along with missing parents; `sendReAuthNeeded`
        // takes it away again.
        tokenFolder().mkpath(".");
        logLine("✅ [Calendar] Service initialized");
        done({});
    };
}

void GoogleCalendarManager::sendReAuthNeeded() {
    hub.send(CalendarVerificationStatus{.status = false, .reason = "reAuthNeeded"});
    logLine("⚠️ [Calendar] Sent reAuthNeeded to Android — will trigger new sign-in");
    tokenFolder().removeRecursively();
}

// `next` runs on each path, also without a receiver, without a client ID or without a network,
// because the caller hangs its own follow-up on it.
void GoogleCalendarManager::sendVerificationStatus(Next next) {
    if (!hub.hasReceiver())
        return next();
    const auto sendStatus = [this, next](bool isVerified) {
        hub.send(CalendarVerificationStatus{.status = isVerified, .reason = "ok"});
        logLine("[Calendar] Sent verification status: ", isVerified);
        next();
    };
    if (!settings.canSignIn())
        return sendStatus(false);
    // Probed first, so that the device can tell "noInternet" from a computer that holds no
    // sign-in, which is sent as status false with reason "ok".
    isInternetAvailable([=, this](bool isAvailable) {
        if (isAvailable)
            return isAlreadyVerified(sendStatus);
        hub.send(CalendarVerificationStatus{.status = false, .reason = "noInternet"});
        logLine("[Calendar] No internet - sent noInternet status");
        next();
    });
}

void GoogleCalendarManager::sendVerificationDone() {
    // The signal follows only a send that reported success, since listeners take it to mean that
    // the device knows.
    if (hub.hasReceiver() && hub.send(CalendarVerificationDone{}))
        Q_EMIT verificationDone();
}

void GoogleCalendarManager::announceDeviceIfVerified() {
    isAlreadyVerified([this](bool isVerified) {
        if (isVerified)
            Q_EMIT deviceConnected();
    });
}

// Verified means that a session is held, not that its access token is still good: nothing is
// refreshed here. The lookup's error is ignored, so a store that fails counts as not verified.
void GoogleCalendarManager::isAlreadyVerified(Answer answer) {
    signIn.restorePreviousSignIn(false, [this, answer](const QString &) {
        logLine("[Calendar] isAlreadyVerified: ", signIn.hasCurrentUser());
        answer(signIn.hasCurrentUser());
    });
}

void GoogleCalendarManager::isInternetAvailable(Answer answer) {
    // Anything but a successful reply counts as no internet, an error status from the probe
    // address included.
    web.send({.url = QUrl(settings.probeAddress), .timeout = longestProbe},
             [answer](const Web::Reply &reply) { answer(reply.isSuccess()); });
}
