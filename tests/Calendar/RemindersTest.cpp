/*
 * Lets a day pass minute by minute and notes which reminders reach the device, and when. A first
 * reminder is found by looking at the calendar once a minute, and what was sent is kept in
 * ReminderSent, so that it isn't repeated that day. A snooze sends the shown event back and is
 * kept in PendingSnooze; it comes ten minutes before the event, or five when no more than ten are
 * left. Tests use plan() to fill the calendar, until() to move on, then snooze() for an event that
 * until() has seen.
 */
#include "Calendar/CalendarTest.h"
#include "Models/CalendarRequests.h"

using namespace testing;

class RemindersTest : public CalendarTest {
protected:
    RemindersTest() { signIn(); }

    // Adds an event that begins today at this local time.
    void plan(const QString &id, const QString &time) {
        calendar.add(id, "Dentist", instantText(QDateTime(clock.now().date(), QTime::fromString(time))));
    }

    // Lets time pass up to this time of day. Each reminder on the way is told as "08:30 a,b in 30 snoozed final".
    QStringList until(const QString &time) {
        QStringList told;
        // Messages are taken before the time is compared, so those of the last minute are told
        // too. A time that has passed today is reached tomorrow: the clock runs on over midnight
        // until the text is the same.
        for (; true; clock.advance(1min)) {
            for (const QByteArray &line : take()) {
                // A line that is no reminder still makes an entry, without ids, so an unexpected
                // message shows up in the comparison.
                const auto reminder = fromLine<CalendarReminder>(line).value_or(CalendarReminder());
                QStringList ids;
                for (const CalendarEventItem &event : reminder.events)
                    ids += (shown[event.eventId] = event).eventId;
                told += timeText(clock.now()) + " " + ids.join(',') + " in " + QString::number(reminder.minutesBefore) +
                        (reminder.isSnoozeReminder ? " snoozed" : "") + (reminder.canSnooze ? "" : " final");
            }
            if (timeText(clock.now()) == time)
                return told;
        }
    }

    void snooze(const QString &id) {
        deviceSends("calendarReminderSnooze", QJsonDocument::fromJson(toLine(shown[id])).object());
    }

    // An event at 08:40 that was reminded and snoozed: it is due again at 08:30.
    void snoozeOne() {
        plan("a", "08:40");
        EXPECT_THAT(until("08:10"), SizeIs(1));
        snooze("a");
    }

    void restart() {
        start();
        // Sets the reminders going again in the new bridge, as the sign-in did in the first.
        deviceSends("calenderAlreadyVerifiedStatus");
    }

    qint64 rowsOf(const QByteArray &table) {
        return *db.row("SELECT count(*) FROM " + table, [](const Row &row) { return row.integer(0); });
    }

    QHash<QString, CalendarEventItem> shown;
};

TEST_F(RemindersTest, ADayWithARestartASleepAnHourWithoutNetworkAndTheChangeToSummerTime) {
    plan("a", "09:00");
    EXPECT_THAT(until("08:35"), ElementsAre("08:29 a in 31"));
    // With 25 minutes left, the snooze is due ten minutes before the event, at 08:50. The next one
    // is asked for with 9 left, so it comes five minutes before, at 08:55, and is the last.
    snooze("a");
    restart();
    EXPECT_THAT(until("08:51"), ElementsAre("08:50 a in 10 snoozed"));
    snooze("a");
    EXPECT_THAT(until("10:00"), ElementsAre("08:55 a in 5 snoozed final"));

    plan("b", "11:00");
    EXPECT_THAT(until("10:45"), ElementsAre("10:29 b in 31"));
    snooze("b");
    clock.setNow(clock.now().addSecs(7 * 60)); // the computer sleeps: the date goes on, the timers don't
    // The snooze was due at 10:50, while the computer slept. It wakes at 10:52 and the next minute
    // still brings it, with the 7 minutes that are left.
    EXPECT_THAT(until("12:00"), ElementsAre("10:53 b in 7 snoozed"));

    plan("c", "13:15"), plan("d", "13:20");
    EXPECT_THAT(until("12:45"), ElementsAre("12:44 c in 31"));
    snooze("c");
    plan("e", "13:55");
    isOnline = false;
    EXPECT_THAT(until("13:07"), IsEmpty());
    isOnline = true;
    // Both fell due without a network, at 12:49 and 13:05, and follow in the first minute with
    // one, with the time that is left now.
    EXPECT_THAT(until("13:10"), ElementsAre("13:08 d in 12", "13:08 c in 7 snoozed"));
    plan("f", "14:20");
    isOnline = false;
    EXPECT_THAT(until("14:10"), IsEmpty());
    isOnline = true;
    // The event e began at 13:55, during the outage, so it is never told; f still has 9 minutes.
    EXPECT_THAT(until("23:00"), ElementsAre("14:11 f in 9 final"));

    calendar.add("g", "Dentist", "2026-03-29T00:15:00+01:00");
    calendar.add("h", "Dentist", "2026-03-29T03:15:00+02:00");
    // g is told again at 00:00, as what was sent yesterday no longer counts. h begins at 01:15
    // UTC, and 31 minutes earlier Berlin still has winter time: 01:44.
    EXPECT_THAT(until("01:50"), ElementsAre("23:44 g in 31", "00:00 g in 15", "01:44 h in 31"));
    snooze("h");
    // Ten minutes before the event is 01:05 UTC, by now 03:05: the hour that is left out must not
    // delay the snooze.
    EXPECT_THAT(until("04:00"), ElementsAre("03:05 h in 10 snoozed"));
    EXPECT_EQ(rowsOf("ReminderSent"), 2) << "those of today";
    EXPECT_EQ(rowsOf("PendingSnooze"), 0);
}

TEST_F(RemindersTest, EventsOfOneLookShareAMessage) {
    calendar.add("a", " Dentist ", "2026-03-28T08:31:00+01:00", "2026-03-28T09:00:00+01:00");
    plan("b", "08:10:36");
    // At 08:01 the first is 54 seconds away and the second 31 and a half minutes, just outside on
    // either side. b, at 9 minutes 36 seconds, counts as 10, and the message bears this smaller
    // number, not the 31 of a.
    plan("tooLate", "08:01:54"), plan("tooEarly", "08:32:30");
    calendar.add("blank", "  ", "2026-03-28T08:20:00+01:00");
    clock.advance(1min);
    EXPECT_THAT(
        take(),
        ElementsAre(
            R"({"dataType":"calendarReminder","method":"reminder","events":[)"
            R"({"eventId":"a","summary":" Dentist ","date":"2026-03-28","startTime":"08:31","endTime":"09:00"},)"
            R"({"eventId":"b","summary":"Dentist","date":"2026-03-28","startTime":"08:10","endTime":""}],)"
            R"("minutesBefore":10,"isSnoozeReminder":false,"canSnooze":true})"));
}

TEST_F(RemindersTest, CostsOneRequestAMinuteHoweverOftenItIsStartedAndNoneWithoutADevice) {
    deviceSends("calenderAlreadyVerifiedStatus");
    deviceSends("calenderSyncTrigger");
    clock.advance(30min);
    // The sign-in had already started the reminders; the two messages must not add a second timer
    // or an extra look.
    EXPECT_EQ(web.requests.size(), 30);
    setDeviceAttached(false);
    clock.advance(30min);
    EXPECT_EQ(web.requests.size(), 30);
}

TEST_F(RemindersTest, WhatCouldNotGoToTheLinkIsSentAfterwards) {
    snoozeOne();
    plan("b", "08:55");
    until("08:20");
    hub.beginRecording();
    // Both the snooze, at 08:30, and b, at 08:24, fall due while the hub is recording. Neither
    // goes out, so neither may be noted as sent.
    until("08:31");
    setDeviceAttached(false);
    hub.endRecording();
    EXPECT_THAT(until("08:33"), IsEmpty());
    setDeviceAttached(true);
    deviceSends("calenderAlreadyVerifiedStatus");
    // The device's message brings the overdue snooze at once; b waits for the next look, a minute
    // later.
    EXPECT_THAT(until("09:00"), ElementsAre("08:33 a in 7 snoozed", "08:34 b in 21"));
}

TEST_F(RemindersTest, NothingIsSentWhileItIsNotKnownWhatWas) {
    plan("a", "08:20");
    db.run("ALTER TABLE ReminderSent RENAME TO Away");
    // Without its table the record of sent reminders can't be read, and silence is better than
    // telling the same event twice.
    EXPECT_THAT(until("08:03"), IsEmpty());
    db.run("ALTER TABLE Away RENAME TO ReminderSent");
    EXPECT_THAT(until("08:30"), ElementsAre("08:04 a in 16"));
}

TEST_F(RemindersTest, TimerAndFlushSendASnoozeOnce) {
    snoozeOne();
    until("08:29");
    web.isSlow = true;
    until("08:30");
    // The timer's request for the event is still open when this asks for due snoozes as well.
    // Whichever answer comes first, the other must not send it again.
    deviceSends("calenderAlreadyVerifiedStatus");
    web.isSlow = false;
    web.answerAll();
    // The line is taken at 08:31 but still says 10, the count of 08:30.
    EXPECT_THAT(until("08:45"), ElementsAre("08:31 a in 10 snoozed"));
}

TEST_F(RemindersTest, OnlyAnEventThatIsGoneEndsItsSnooze) {
    const std::pair<Web::Reply, int> cases[] = {{{404}, 0}, {{410}, 0}, {{200, R"({"status":"cancelled"})"}, 0},
                                                {{403}, 1}, {{500}, 1}, {{200, "<html>"}, 1}};
    for (const auto &[fault, rowsLeft] : cases) {
        // Begins in 11 minutes, so its snooze is due in one and the 2 minutes below pass it.
        shown["a"] = {"a", "Dentist", "2026-03-28", timeText(clock.now().addSecs(11 * 60))};
        snooze("a");
        calendarFault = fault;
        clock.advance(2min);
        EXPECT_EQ(rowsOf("PendingSnooze"), rowsLeft) << fault.status;
    }
    // The last event began 9 minutes from here. Once that is past, a snooze that kept failing is
    // given up.
    clock.advance(11min);
    EXPECT_EQ(rowsOf("PendingSnooze"), 0) << "the event is past";
    EXPECT_THAT(take(), IsEmpty());
}

TEST_F(RemindersTest, ASnoozeNeedsAnEventWithMoreThanFiveMinutesLeft) {
    // Exactly five minutes left, a time that can't be read, a blank title and no id: none of them
    // may leave a row.
    for (const CalendarEventItem &event : QList<CalendarEventItem>{{"a", "Dentist", "2026-03-28", "08:05"},
                                                                   {"a", "Dentist", "2026-03-28", "soon"},
                                                                   {"a", " ", "2026-03-28", "08:30"},
                                                                   {"", "Dentist", "2026-03-28", "08:30"}}) {
        shown["a"] = event;
        snooze("a");
    }
    deviceSends("calendarReminderSnooze", {{"eventId", "a"}});
    EXPECT_EQ(rowsOf("PendingSnooze"), 0);

    plan("a", "10:00");
    // The device's copy of the time counts, not the 10:00 in the calendar, where the event just
    // has to exist.
    shown["a"] = {"a", "Dentist", "2026-03-28", "08:10"};
    snooze("a");
    EXPECT_THAT(until("08:20"), ElementsAre("08:05 a in 5 snoozed final")) << "exactly ten minutes were left";
}

TEST_F(RemindersTest, ASnoozeThatCannotBeStoredStillComes) {
    db.run("DROP TABLE PendingSnooze");
    snoozeOne();
    // The snooze is held in memory too, so the lost table costs no more than its return after a
    // restart.
    EXPECT_THAT(until("08:45"), ElementsAre("08:30 a in 10 snoozed"));
}

TEST_F(RemindersTest, ASnoozeComesAtItsTimeThoughTheClockIsSetBack) {
    snoozeOne();
    clock.setNow(clock.now().addSecs(-3600));
    // It is due at a time of day, not after a delay: 20 minutes on from 07:10 would be 07:30, but
    // nothing comes until 08:30.
    EXPECT_THAT(until("08:29"), IsEmpty());
    EXPECT_THAT(until("08:31"), ElementsAre("08:30 a in 10 snoozed"));
}

TEST_F(RemindersTest, AStartForgetsOtherDays) {
    snoozeOne();
    clock.setNow(clock.now().addDays(1));
    // The rows have to go at the start itself, before the device has sent anything.
    start();
    EXPECT_EQ(rowsOf("ReminderSent") + rowsOf("PendingSnooze"), 0);
}
