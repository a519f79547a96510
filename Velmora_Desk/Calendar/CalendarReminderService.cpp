/*
 * Looks for events that begin soon and tells the device of them in one message. A signal from the
 * manager starts the loop; each round clears old rows when the day has changed, lists the coming
 * events, lets `isDue` choose, sends, and then flushes overdue snoozes. The repository's record of
 * what was sent keeps a later round from repeating a reminder. The next round is timed when the
 * current one has ended, so rounds of the loop don't overlap.
 */
#include "Calendar/CalendarReminderService.h"

#include "Calendar/GoogleCalendarManager.h"
#include "Hub/DataCentralManager.h"
#include "Models/CalendarRequests.h"
#include "Persistence/CalendarReminderRepository.h"

namespace {

constexpr auto name = "[CalendarReminder] ";
constexpr int checkIntervalMinutes = 1;
constexpr int reminderBeforeMinutes = 30; // give or take the minute between two looks
// 30 + 2 * 1 = 32 minutes, one more than the 31 up to which an event is due, so that events at the
// edge of the window are still in the list.
constexpr int horizonMinutes = reminderBeforeMinutes + 2 * checkIntervalMinutes;

} // namespace

CalendarReminderService::CalendarReminderService(DataCentralManager &hub, GoogleCalendarManager &manager,
                                                 CalendarReminderRepository &repository, Clock &clock, Queue &main)
    : hub(hub), manager(manager), repository(repository), clock(clock), main(main),
      snoozes(hub, manager, repository, clock, main) {
    connect(&manager, &GoogleCalendarManager::verificationDone, this, &CalendarReminderService::start);
    connect(&manager, &GoogleCalendarManager::deviceConnected, this, &CalendarReminderService::onDeviceConnected);
    // If this fails, `lastCleanupDate` stays empty, and the first call of `checkDateRollover`
    // tries again.
    if (repository.deleteStaleRows()) {
        lastCleanupDate = dayText(clock.now());
        logLine(name, "Repository initialized, stale rows cleared for ", lastCleanupDate);
    }
}

// Both signals lead here and may come repeatedly. `isRunning` is not set back, so there is a
// single loop.
void CalendarReminderService::start() {
    if (std::exchange(isRunning, true))
        return logLine(name, "Already running");
    logLine(name, "Service started");
    runLoop();
}

// When the loop already runs, `start` does nothing, and the lines after it spare the newly
// connected device the wait for the next round.
void CalendarReminderService::onDeviceConnected() {
    start();
    checkDateRollover();
    snoozes.flushOverdueSnoozes();
}

void CalendarReminderService::runLoop() {
    checkDateRollover();
    // The loop lives on this callback: a path through the check that failed to call it would end
    // the reminders, and one that called it twice would start a second chain of rounds.
    checkAndSendReminders([this] {
        snoozes.flushOverdueSnoozes();
        loopTask = clock.after(checkIntervalMinutes * 1min, main, [this] { runLoop(); });
    });
}

void CalendarReminderService::checkDateRollover() {
    const QString today = dayText(clock.now());
    if (today == lastCleanupDate)
        return;
    logLine(name, "Date rollover detected: ", lastCleanupDate, " → ", today, ". Cleaning stale rows.");
    // The date moves on only after a successful cleanup, so a failed one is repeated in the next
    // round.
    if (repository.deleteStaleRows())
        lastCleanupDate = today;
}

// Calls `next` on each way out: without a receiver, after an error, and after sending.
void CalendarReminderService::checkAndSendReminders(const std::function<void()> &next) {
    if (!hub.hasReceiver()) {
        logLine(name, "⏭️ No receivers — skipping reminder check");
        return next();
    }
    const auto fail = [next](const QString &error) {
        logLine("❌ ", name, "CheckAndSendReminders error: ", error);
        next();
    };
    manager.ensureService(false, [=, this](const QString &error) {
        if (!error.isEmpty())
            return fail(error);
        const QDateTime now = clock.now();
        logLine(name, "Querying events: now → +", horizonMinutes, " min");
        manager.service.list(now, now.addSecs(horizonMinutes * 60), [=, this](const CalendarService::Answer &answer) {
            if (!answer.error.isEmpty())
                return fail(answer.error);
            logLine(name, "Got ", answer.events.size(), " event(s) from Calendar");
            // The time is read anew, because the answer may have taken a while and the minutes
            // until the start are counted from now.
            sendReminders(answer.events, clock.now());
            next();
        });
    });
}

void CalendarReminderService::sendReminders(const QList<CalendarEvent> &events, const QDateTime &now) {
    const QString today = dayText(now);
    QList<CalendarEvent> due;
    // Starts at the highest value so that the first due event replaces it; in the end it holds the
    // minutes to the closest one.
    CalendarReminder reminder{.minutesBefore = std::numeric_limits<qint64>::max()};
    for (const CalendarEvent &event : events) {
        if (!isDue(event, now))
            continue;
        due += event;
        reminder.events += event.item();
        // The device gets the day under which the reminder is marked as sent. At 23:50, an event
        // at 00:15 is due and carries today's date, not tomorrow's.
        reminder.events.last().date = today;
        reminder.minutesBefore = std::min(reminder.minutesBefore, qRound64(minutesBetween(now, event.start())));
    }
    if (due.isEmpty())
        return logLine(name, "No reminders to send this tick");

    // The closest event decides for the whole message, since the reminder is snoozed as one.
    reminder.canSnooze = reminder.minutesBefore >= ReminderSnoozes::firstSnoozeTargetMinutes;
    if (!hub.sendAtOnce(toLine(reminder)))
        return logLine(name, "The device can't be told now — the next tick catches up");
    // Marked only after the message has gone out. Marking first would lose the reminders for the
    // day whenever sending fails.
    for (const CalendarEvent &event : due)
        repository.markReminderSent(today, event.id(), event.id() + '_' + event.start().toString("yyyyMMddHHmm"));
    logLine(name, "✅ Sent ", due.size(), " reminder(s), closest in ", reminder.minutesBefore,
            " min, canSnooze: ", reminder.canSnooze);
}

// The cheap checks on the event itself come first, and the repository is asked only for an event
// that has a title, a start at least a minute away and an id.
bool CalendarReminderService::isDue(const CalendarEvent &event, const QDateTime &now) {
    if (event.summary().trimmed().isEmpty()) {
        logLine(name, "Skipping event — no summary");
        return false;
    }
    const QString title = '\'' + loggableTitle(event.summary()) + '\'';
    const auto skip = [&](const char *reason) {
        logLine(name, "Skipping ", title, " — ", reason);
        return false;
    };
    if (!event.start().isValid())
        return skip("no startDate");
    const double minutes = minutesBetween(now, event.start());
    logLine(name, "Event: ", title, " | minutesUntilStart: ", QString::number(minutes, 'f', 1));
    if (minutes < 1)
        return skip("already started or <1 min");
    if (event.id().isEmpty())
        return skip("no eventId");

    const Found<bool> isSent = repository.isReminderSent(dayText(now), event.id());
    // An unknown state counts as not due, so a failing repository can't cause a reminder every
    // minute. The next round asks again.
    if (isSent.failed())
        return skip("not known whether it was sent");
    logLine(name, title, " alreadySent: ", *isSent);
    if (*isSent)
        return false;

    // From 1 to just under 29 minutes is a catch-up, 29 to 31 is the normal window, and more is
    // too early. An event 31.5 minutes away is passed over now and is in the window a minute
    // later, at about 30.5.
    const bool isCatchUp = minutes < reminderBeforeMinutes - checkIntervalMinutes;
    const bool inNormalWindow = !isCatchUp && minutes <= reminderBeforeMinutes + checkIntervalMinutes;
    logLine(name, title, " — inNormalWindow: ", inNormalWindow, ", isCatchUp: ", isCatchUp);
    if (!inNormalWindow && !isCatchUp)
        return false;
    logLine(name, "✅ Queued (", isCatchUp ? "catch-up" : "normal", "): ", title, " in ", qRound64(minutes), " min");
    return true;
}
