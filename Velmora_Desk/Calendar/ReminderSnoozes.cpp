/*
 * Carries a snoozed reminder from the device's request to its second showing. A request is
 * checked, given a mark before the start, stored and put on a timer; the timer and
 * `flushOverdueSnoozes` both lead to `tryFireSnooze`, which looks the event up before sending.
 * `claimed` keeps the two from handling one event at the same time. The stored row goes when the
 * reminder has been sent or the event is past, gone or cancelled, and stays after other failures
 * so that a flush can try again.
 */
#include "Calendar/ReminderSnoozes.h"

#include "Calendar/GoogleCalendarManager.h"
#include "Hub/DataCentralManager.h"
#include "Models/CalendarRequests.h"
#include "Persistence/CalendarReminderRepository.h"

namespace {

constexpr auto name = "[CalendarReminder] ";
constexpr int graceMinutes = 1; // after the start

QString titleOf(const CalendarEventItem &event) { return '\'' + loggableTitle(event.summary) + '\''; }

} // namespace

ReminderSnoozes::ReminderSnoozes(DataCentralManager &hub, GoogleCalendarManager &manager,
                                 CalendarReminderRepository &repository, Clock &clock, Queue &main)
    : hub(hub), manager(manager), repository(repository), clock(clock), main(main) {
    hub.onMain("calendarReminderSnooze", [this](const Message &message) { snoozeReminder(message); });
}

// Without a receiver nothing could be sent, so the rows are not even read.
void ReminderSnoozes::flushOverdueSnoozes() {
    if (!hub.hasReceiver())
        return;
    const auto rows = repository.getOverdueSnoozes();
    if (!rows.isEmpty())
        logLine(name, "Flushing ", rows.size(), " overdue snooze(s)");
    for (const PendingSnoozeRecord &row : rows) {
        const CalendarEventItem event{row.eventId, row.summary, row.date, row.startTime, row.endTime};
        if (const QDateTime start = readMoment(row.date, row.startTime); start.isValid())
            tryFireSnooze(event, start);
        else
            logLine(name, "Could not parse date for overdue snooze: ", titleOf(event));
    }
}

void ReminderSnoozes::snoozeReminder(const Message &message) {
    const auto event = message.as<CalendarEventItem>();
    if (!event)
        return logLine(name, "Snooze skipped - invalid data");
    if (event->summary.trimmed().isEmpty() || event->eventId.isEmpty())
        return logLine(name, "Snooze skipped - empty summary or eventId");
    const QDateTime start = readMoment(event->date, event->startTime);
    if (!start.isValid())
        return logLine(name, "Snooze skipped - bad date/time: '", event->date, " ", event->startTime, "'");

    const double left = minutesBetween(clock.now(), start);
    logLine(name, "Snooze request: ", titleOf(*event), " | ", QString::number(left, 'f', 1), " min left");
    // At five minutes or less no mark is left to wait for.
    if (left <= secondSnoozeTargetMinutes)
        return logLine(name, "Snooze skipped - ≤5 min left: ", titleOf(*event));
    // With 12 minutes left it fires at the 10-minute mark, two minutes from now; with 8 left, at
    // the 5-minute mark, in three. Exactly 10 left also gives the 5-minute mark, since the
    // 10-minute one is already there.
    const int mark = left > firstSnoozeTargetMinutes ? firstSnoozeTargetMinutes : secondSnoozeTargetMinutes;
    logLine(name, "Snooze will fire at ", mark, "-min mark");
    schedule(*event, start, start.addSecs(-60 * mark));
}

// A snooze that can't be stored still has its timer.
void ReminderSnoozes::schedule(const CalendarEventItem &event, const QDateTime &start, const QDateTime &fireAt) {
    if (repository.saveSnooze({event.eventId, event.summary, event.startTime, event.endTime, event.date, fireAt}))
        logLine(name, "Snooze saved: ", titleOf(event), ", fires at ", instantText(fireAt));
    // Timers that ran while their event had to be kept are still in the map; clearing them here
    // keeps it from growing.
    std::erase_if(timers, [](const auto &entry) { return !entry.second.isActive(); });
    await(event, start, fireAt);
}

// The clock may be set back meanwhile.
void ReminderSnoozes::await(const CalendarEventItem &event, const QDateTime &start, const QDateTime &fireAt) {
    const std::chrono::milliseconds delay(clock.now().msecsTo(fireAt));
    logLine(name, "Snooze Task sleeping ", std::chrono::round<std::chrono::seconds>(delay).count(), "s for ",
            titleOf(event));
    // The key is date and event ID, so a second snooze of the same event takes the first one's
    // place. If the clock shows 09:45 when the timer for 09:50 ends, it waits five minutes more.
    timers[keyOf(event)] = clock.after(
        delay, main, [=, this] { clock.now() < fireAt ? await(event, start, fireAt) : tryFireSnooze(event, start); });
}

void ReminderSnoozes::tryFireSnooze(const CalendarEventItem &event, const QDateTime &start) {
    if (!hub.hasReceiver())
        return logLine(name, "tryFireSnooze — no receivers, keeping ", titleOf(event), " in DB");
    const double left = minutesBetween(clock.now(), start);
    // An event that began 30 seconds ago (-0.5) still gets its reminder; one that began 90 seconds
    // ago (-1.5) is dropped.
    if (left < -graceMinutes)
        return drop(event, "event past");
    // The lookup takes time, and a flush may reach the same event meanwhile; without the claim the
    // reminder could be sent twice.
    if (!claimed.insert(keyOf(event)).second)
        return;

    const auto decide = [=, this](const CalendarService::Answer &answer) {
        // Released before the outcome is handled, so that an event kept after a failed lookup can
        // be tried again.
        claimed.erase(keyOf(event));
        // Tested before the error, so that an event known to be gone is dropped even if the answer
        // carries an error too.
        if (answer.isGone || answer.event.isCancelled())
            drop(event, "event gone/cancelled");
        else if (!answer.error.isEmpty())
            logLine(name, "Event verify failed - keeping in DB: ", answer.error);
        else
            fire(event, std::max<qint64>(qRound64(left), 0));
    };
    // Not interactive: a reminder must not open the browser on its own. A service that can't be
    // made ready is passed on as a failed lookup, which keeps the row.
    manager.ensureService(false, [=, this](const QString &error) {
        error.isEmpty() ? manager.service.get(event.eventId, decide) : decide({.error = error});
    });
}

void ReminderSnoozes::fire(const CalendarEventItem &event, qint64 minutesLeft) {
    // The offer to snooze again follows the limit in `snoozeReminder`: at the 10-minute mark there
    // is still a later one, at the 5-minute mark there is none.
    const CalendarReminder reminder{.events = {event},
                                    .minutesBefore = minutesLeft,
                                    .isSnoozeReminder = true,
                                    .canSnooze = minutesLeft > secondSnoozeTargetMinutes};
    // The row is deleted only after a successful send; until then it is what lets the reminder be
    // tried again.
    if (!hub.sendAtOnce(toLine(reminder)))
        return logLine(name, "Snooze send failed — stays in DB");
    logLine(name, "✅ Snooze fired: ", titleOf(event), " | ", minutesLeft,
            " min left | canSnooze: ", reminder.canSnooze);
    forget(event);
}

void ReminderSnoozes::drop(const CalendarEventItem &event, const char *reason) {
    logLine(name, "Snooze skipped - ", reason, ": ", titleOf(event));
    forget(event);
}

// Stops its timer as well: after a sleep, a flush may come before the timer.
void ReminderSnoozes::forget(const CalendarEventItem &event) {
    timers.erase(keyOf(event));
    repository.deleteSnooze(event.date, event.eventId);
}
