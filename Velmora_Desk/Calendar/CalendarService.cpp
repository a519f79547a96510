/*
 * Turns operations on events into HTTP requests and their replies into an `Answer`. Requests for a
 * single event pass through `executeOn`, which puts the id into the address; `execute` then sends
 * them, like lists and inserts, through the sign-in. `answerOf` reads the reply by the kind that
 * the operation expects, so callers find transport errors, HTTP errors and unusable bodies alike
 * in `error`.
 */
#include "Calendar/CalendarService.h"

#include "Calendar/GoogleSignIn.h"

#include <QJsonArray>
#include <QJsonDocument>

namespace {

// The "kind" that an answer must have.
const QString listKind = "calendar#events", eventKind = "calendar#event", anything;

QByteArray bodyOf(const CalendarEvent &event) { return QJsonDocument(event.json).toJson(QJsonDocument::Compact); }

// Checks go from the outside in: transport, status, then body. A body without a "kind" is
// accepted, one with a different kind is not.
CalendarService::Answer answerOf(const Web::Reply &reply, const QString &kind) {
    if (!reply.error.isEmpty())
        return {.error = reply.error};
    if (!reply.isSuccess())
        return {.error = QString("the service has answered with HTTP %1").arg(reply.status),
                .isGone = reply.status == 404 || reply.status == 410};
    // For an update or a removal the status says enough, and the body is not parsed.
    if (kind == anything)
        return {};
    const QJsonDocument document = QJsonDocument::fromJson(reply.body);
    if (!document.isObject() || document["kind"].toString(kind) != kind)
        return {.error = "Invalid response"};
    if (kind == eventKind)
        return {.event = {document.object()}};
    CalendarService::Answer answer;
    for (const QJsonValue item : document["items"].toArray())
        answer.events += CalendarEvent{item.toObject()};
    return answer;
}

} // namespace

CalendarService::CalendarService(const QString &address, GoogleSignIn &signIn)
    : eventsAddress(address + "/calendars/primary/events"), signIn(signIn) {}

void CalendarService::list(const QDateTime &from, const QDateTime &to, Done done) {
    const Web::Fields query = {{"timeMin", instantText(from)},
                               {"timeMax", instantText(to)},
                               {"showDeleted", "false"},
                               {"singleEvents", "true"},
                               {"orderBy", "startTime"}};
    execute({.url = Web::withQuery(QUrl(eventsAddress), query)}, listKind, std::move(done));
}

void CalendarService::get(const QString &eventId, Done done) { executeOn(eventId, {}, eventKind, std::move(done)); }

void CalendarService::insert(const CalendarEvent &event, Done done) {
    execute({.method = "POST", .url = QUrl(eventsAddress), .body = bodyOf(event)}, eventKind, std::move(done));
}

// PUT replaces the stored event, so `event` must be complete, as it is when it comes from `get`.
void CalendarService::update(const QString &eventId, const CalendarEvent &event, Done done) {
    executeOn(eventId, {.method = "PUT", .body = bodyOf(event)}, anything, std::move(done));
}

void CalendarService::remove(const QString &eventId, Done done) {
    executeOn(eventId, {.method = "DELETE"}, anything, std::move(done));
}

// The id comes from the device: it must name an event, and nothing else of the account.
void CalendarService::executeOn(const QString &eventId, Web::Request request, const QString &kind, Done done) {
    // Percent-encoding leaves dots alone, so "." and ".." would act as steps in the path, and an
    // empty id would address the collection. A slash is encoded: "a/b" becomes "a%2Fb" and stays
    // one segment. This refusal calls `done` before returning.
    if (eventId.isEmpty() || eventId == "." || eventId == "..")
        return done({.error = "no event has such an id", .isGone = true});
    request.url = QUrl(eventsAddress + '/' + QString::fromLatin1(QUrl::toPercentEncoding(eventId)));
    execute(std::move(request), kind, std::move(done));
}

void CalendarService::execute(Web::Request request, const QString &kind, Done done) {
    if (!request.body.isEmpty())
        request.headers.emplaceBack("Content-Type", "application/json");
    // The kind and the callback are captured by value, since the reply can arrive after this call
    // has returned.
    signIn.send(request, [kind, done](const Web::Reply &reply) { done(answerOf(reply, kind)); });
}
