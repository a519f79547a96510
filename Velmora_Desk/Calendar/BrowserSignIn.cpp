/*
 * Runs one browser sign-in at a time and hands its outcome to a callback. `begin` sets up an
 * attempt with its secrets, a listener for the redirect and a timer, then `openPage` sends the
 * browser to the account's page. The redirect leads to `takeAnswer`; a timeout or a browser that
 * won't open leads straight to `finish`, which clears the attempt before it reports. State lives
 * in `attempt` and is used on the main queue, while the worker only opens the page.
 */
#include "Calendar/BrowserSignIn.h"

#include "Platform/Network/RedirectListener.h"
#include "Platform/Network/Web.h"
#include "Platform/Network/WebRequest.h"
#include "Platform/Programs/DesktopActions.h"

#include <QCryptographicHash>
#include <QRandomGenerator>

namespace {

constexpr auto patience = 5min;

QString base64Url(const QByteArray &bytes) {
    return QString::fromLatin1(bytes.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
}

// Eight 32-bit numbers are 32 bytes, which become 43 characters without padding: the shortest
// verifier that PKCE allows.
QString unguessable() {
    quint32 numbers[8];
    QRandomGenerator::system()->fillRange(numbers);
    return base64Url(QByteArray(reinterpret_cast<const char *>(numbers), sizeof numbers));
}

} // namespace

// The order of the fields matters: the listener is built from `state`, and the address is then
// read from the listener.
struct BrowserSignIn::Attempt {
    Done done;
    const QString state = unguessable(), verifier = unguessable();
    RedirectListener listener{state};
    const QString redirectAddress = listener.address();
    Timer end;
};

BrowserSignIn::BrowserSignIn(const CalendarSettings &settings, DesktopActions &desktop, Clock &clock, Queue &main,
                             Queue &worker)
    : settings(settings), desktop(desktop), clock(clock), main(main), worker(worker) {}

void BrowserSignIn::begin(Done done) {
    if (attempt)
        finish({.error = "a new sign-in has taken its place"});
    // This failure and the one for a missing port call `done` before `begin` returns.
    if (!Web::isSafe(QUrl(settings.authorizationAddress)))
        return done({.error = "the address of the sign-in page is not safe"});
    attempt = std::make_shared<Attempt>();
    attempt->done = std::move(done);
    if (attempt->redirectAddress.isEmpty())
        return finish({.error = "no port is free for the browser's answer"});

    attempt->end = clock.after(patience, main, [this] { finish({.error = "the sign-in was not completed in time"}); });
    // Ended in a later turn of the event loop: this signal comes from the listener, which ends with the attempt.
    QObject::connect(&attempt->listener, &RedirectListener::redirected, [this](const QUrlQuery &query) {
        attempt->end = clock.after(0s, main, [this, query] { takeAnswer(query); });
    });
    openPage();
}

void BrowserSignIn::openPage() {
    // The page's address carries only the hash of the verifier's text. The verifier itself goes
    // out with the grant, for the code to be redeemed.
    const QByteArray challenge = QCryptographicHash::hash(attempt->verifier.toLatin1(), QCryptographicHash::Sha256);
    const QUrl page = Web::withQuery(QUrl(settings.authorizationAddress),
                                     {{"response_type", "code"},
                                      {"client_id", settings.clientID},
                                      {"redirect_uri", attempt->redirectAddress},
                                      {"scope", settings.scope},
                                      {"state", attempt->state},
                                      {"code_challenge", base64Url(challenge)},
                                      {"code_challenge_method", "S256"},
                                      // without this, only the account's very first sign-in gets a refresh token
                                      {"access_type", "offline"},
                                      {"prompt", "consent"}});
    // Opening may take a while, so another attempt can have begun by the time the error is back.
    // The weak pointer expires with its own attempt, so a late error doesn't end the newer one.
    worker.post([this, page, mine = std::weak_ptr(attempt)] {
        const QString error = desktop.open(page);
        main.post([this, error, mine] {
            if (!error.isEmpty() && !mine.expired())
                finish({.error = "the browser can't be opened: " + error});
        });
    });
}

void BrowserSignIn::takeAnswer(const QUrlQuery &query) {
    const QString code = query.queryItemValue("code", QUrl::FullyDecoded);
    // A redirect without a code counts as a refusal. Its reason stays percent-encoded in the
    // message.
    if (code.isEmpty())
        return finish({.error = "the sign-in was refused: " + query.queryItemValue("error", QUrl::FullyEncoded)});
    finish({code, attempt->verifier, attempt->redirectAddress});
}

void BrowserSignIn::finish(const Grant &grant) {
    // The callback is taken out and the attempt cleared first, so that `done` may call `begin`
    // again without finding the old attempt. The grant has its own copies of the strings and
    // outlives the reset.
    const Done done = std::move(attempt->done);
    attempt.reset();
    done(grant);
}
