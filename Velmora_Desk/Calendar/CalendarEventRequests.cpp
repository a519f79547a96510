/*
 * Answers the device's calendar messages by way of the calendar service. The constructor registers
 * a handler for each kind of message; a request is parsed, the service is made ready through
 * `withService`, and the reply is sent from the callback of the last service call. A listing
 * checks its dates before it asks for the service, whereas changes are parsed once it is ready.
 * Failures of the service end in the log through `onSuccess` or `withService`, and the device gets
 * no reply to them.
 */
#include "Calendar/CalendarEventRequests.h"

#include "Calendar/GoogleCalendarManager.h"
#include "Hub/DataCentralManager.h"
#include "Models/CalendarRequests.h"

namespace {

using Answer = CalendarService::Answer;

// As the console names the operations.
constexpr auto fetching = "FetchCalendarEvents", creating = "CreateCalendarEvent", updating = "UpdateCalendarEvent",
               deleting = "DeleteCalendarEvent";

void logFailure(const char *operation, const QString &error) { logLine("❌ [Calendar] ", operation, " error: ", error); }

// Wraps the next step of a chain so that it runs only on an answer without an error. The
// operation's name is kept for the log line that otherwise ends the chain.
CalendarService::Done onSuccess(const char *operation, const CalendarService::Done &next) {
    return [=](const Answer &answer) { answer.error.isEmpty() ? next(answer) : logFailure(operation, answer.error); };
}

} // namespace

CalendarEventRequests::CalendarEventRequests(DataCentralManager &hub, GoogleCalendarManager &manager)
    : hub(hub), manager(manager) {
    // Registers a member function to run once the service is ready. The message is captured by
    // value because that can be after the hub's handler has returned.
    const auto onChange = [this](const char *dataType, const char *operation, auto change) {
        this->hub.onMain(dataType, [=, this](const Message &message) {
            withService(operation, [=, this] { (this->*change)(message); });
        });
    };
    hub.onMain("calendarEventsRequest", [this](const Message &message) { answerEventsRequest(message); });
    onChange("calendarEventCreate", creating, &CalendarEventRequests::createCalendarEvent);
    onChange("calendarEventUpdate", updating, &CalendarEventRequests::updateCalendarEvent);
    onChange("calendarEventDelete", deleting, &CalendarEventRequests::deleteCalendarEvent);
}

// The end date is exclusive, since both days count from their first moment: 2026-03-14 to
// 2026-03-15 asks for the 14th alone. The request's id is read from the same message on its own,
// so a message without one still gets its events.
void CalendarEventRequests::answerEventsRequest(const Message &message) {
    const auto request = message.as<CalendarEventsRequest>();
    if (!request)
        return;
    const QDate first = readDay(request->startDate), afterLast = readDay(request->endDate);
    if (!first.isValid() || !afterLast.isValid())
        return logLine("❌ [Calendar] Failed to parse dates: ", request->startDate, " ", request->endDate);
    logLine("[Calendar] Fetching events from ", request->startDate, " to ", request->endDate);
    fetchCalendarEvents(first.startOfDay(), afterLast.startOfDay(),
                        message.as<CalendarRequestId>().value_or(CalendarRequestId()).requestId);
}

// The reply is built when the answer arrives, with the id of its own request, as several requests
// may be under way. Events without a summary are left out of what is sent but still count in the
// logged number of items.
void CalendarEventRequests::fetchCalendarEvents(const QDateTime &from, const QDateTime &to,
                                                const std::optional<QString> &requestId) {
    logLine("[Calendar] fetchCalendarEvents from ", instantText(from), " to ", instantText(to));
    const auto reply = [this, requestId](const Answer &answer) {
        QList<CalendarEventItem> items;
        for (const CalendarEvent &event : answer.events) {
            if (!event.hasSummary())
                continue;
            items += event.item();
            logLine("[Calendar] ", loggableTitle(event.summary()), " | ", instantText(event.start()));
        }
        logLine("[Calendar] Query returned ", answer.events.size(), " items");
        sendEventsToAndroid(items, requestId);
    };
    withService(fetching, [=, this] {
        logLine("[Calendar] Executing events query...");
        manager.service.list(from, to, onSuccess(fetching, reply));
    });
}

void CalendarEventRequests::sendEventsToAndroid(const QList<CalendarEventItem> &events,
                                                const std::optional<QString> &requestId) {
    if (hub.hasReceiver() &&
        hub.send(CalendarEventsResponseModel{"calendarEventsResponse", "update", events, requestId}))
        logLine("[Calendar] Sent ", events.size(), " events to Android");
}

// A request that can't be read, or whose day or start is invalid, is dropped before the service is
// called. The new event's id comes from the service's answer, and the reply passes it on to the
// device.
void CalendarEventRequests::createCalendarEvent(const Message &message) {
    const auto request = message.as<CalendarEventCreateRequest>();
    CalendarEvent event;
    if (!request || !event.setTimes(request->date, request->startTime, request->endTime))
        return;
    event.setSummary(request->summary);
    const auto reply = [this, request](const Answer &answer) {
        logLine("[Calendar] Created event: ", loggableTitle(request->summary), " | ", request->startTime, " - ",
                request->endTime);
        sendSuccess("calendarEventCreateResponse", answer.event.id());
    };
    manager.service.insert(event, onSuccess(creating, reply));
}

// Works in two calls: it fetches the event, then writes it back with the new title and times. The
// write sends the complete JSON, so starting from the fetched event keeps the fields that the
// device knows nothing of.
void CalendarEventRequests::updateCalendarEvent(const Message &message) {
    const auto request = message.as<CalendarEventItem>();
    if (!request)
        return;
    const auto reply = [this, request](const Answer &) {
        logLine("[Calendar] Updated event: ", loggableTitle(request->summary), " | ", request->startTime, " - ",
                request->endTime);
        sendSuccess("calendarEventUpdateResponse", request->eventId);
    };
    const auto writeBack = [this, request, reply](const Answer &fetched) {
        CalendarEvent event = fetched.event;
        // The device can't show whole or several days: times that come back as it got them were not meant to change.
        const CalendarEventItem shown = event.item();
        // At UTC+1, a whole day on 2026-03-14 is shown as that date from 13:00 to 13:00. If just
        // the title changes, the same texts come back and the day stays whole; `setTimes` would
        // turn it into an event from 13:00 to 13:00 on the next day.
        const bool isMoved =
            shown.date != request->date || shown.startTime != request->startTime || shown.endTime != request->endTime;
        if (isMoved && !event.setTimes(request->date, request->startTime, request->endTime))
            return;
        event.setSummary(request->summary);
        manager.service.update(request->eventId, event, onSuccess(updating, reply));
    };
    manager.service.get(request->eventId, onSuccess(updating, writeBack));
}

// The id alone decides what is deleted. The title in the request serves only the log.
void CalendarEventRequests::deleteCalendarEvent(const Message &message) {
    const auto request = message.as<CalendarEventDeleteRequest>();
    if (!request)
        return;
    const auto reply = [this, request](const Answer &) {
        logLine("[Calendar] Deleted event: ", loggableTitle(request->summary));
        sendSuccess("calendarEventDeleteResponse", request->eventId);
    };
    manager.service.remove(request->eventId, onSuccess(deleting, reply));
}

// `work` is copied into the callback, since the service may become ready after this call has
// returned. If it can't be made ready, `work` doesn't run and the error is logged under the
// operation's name.
void CalendarEventRequests::withService(const char *operation, const std::function<void()> &work) {
    manager.ensureService(false,
                          [=](const QString &error) { error.isEmpty() ? work() : logFailure(operation, error); });
}

// The change is already made in the calendar by now; without a receiver, just the confirmation is
// dropped.
void CalendarEventRequests::sendSuccess(const QString &dataType, const QString &eventId) {
    if (hub.hasReceiver())
        hub.send(CalendarChangeResponse{.dataType = dataType, .eventId = eventId});
}
