/*
 * Sends the device's requests to list, create, update and delete events, and compares the web
 * requests, the account's events and the answers to the device. The device speaks in local dates
 * and times, the account in instants or whole days, so much of this is about the way between them:
 * across midnight, in the night when the clocks go forward, and for whole days. A request that
 * can't be carried out is met with silence, not with an answer that tells of the failure.
 */
#include "Calendar/CalendarTest.h"

using namespace testing;

class EventRequestsTest : public CalendarTest {
protected:
    EventRequestsTest() { signIn(); }

    void change(const QString &dataType, const QString &id, const QString &date, const QString &start,
                const QString &end) {
        deviceSends(dataType,
                    {{"eventId", id}, {"summary", "Dentist"}, {"date", date}, {"startTime", start}, {"endTime", end}});
    }

    QString timesOf(const QString &id) {
        const QJsonObject event = calendar.events.value(id);
        return event["start"]["dateTime"].toString() + " " + event["end"]["dateTime"].toString();
    }

    static QByteArray success(const QByteArray &change, const QByteArray &id) {
        return R"({"dataType":"calendarEvent)" + change +
               R"(Response","method":"update","status":"success","eventId":")" + id + R"("})";
    }
};

TEST_F(EventRequestsTest, ListsTheEventsWithATitleInLocalTimeWithoutTheEndDate) {
    // 18:30 at -05:00 is 23:30 UTC, so in Berlin it is 00:30 on the next day. The end, 01:30 UTC,
    // is already in summer time: 03:30.
    calendar.add("a", "Dentist", "2026-03-28T18:30:00-05:00", "2026-03-29T01:30:00Z");
    // Has no title, so it is missing from the answer below.
    calendar.add("b", "", "2026-03-28T10:00:00Z");
    // A whole day is shown as noon UTC of its two dates: 13:00 in Berlin on the 28th, but 14:00 on
    // the 29th, when summer time has begun.
    calendar.add("c", "Holiday", "2026-03-28", "2026-03-29");
    deviceSends("calendarEventsRequest", {{"startDate", "2026-03-28"}, {"endDate", "2026-03-30"}, {"requestId", "r1"}});
    // From midnight to midnight in Berlin: 23:00 UTC before the change and 22:00 after it. The
    // range stops where the 30th begins, so that day isn't in it.
    EXPECT_EQ(web.requests.value(0).url.query(QUrl::FullyDecoded),
              "timeMin=2026-03-27T23:00:00Z&timeMax=2026-03-29T22:00:00Z&showDeleted=false&singleEvents=true&"
              "orderBy=startTime");
    EXPECT_THAT(
        take(),
        ElementsAre(
            R"({"dataType":"calendarEventsResponse","method":"update","events":[)"
            R"({"eventId":"a","summary":"Dentist","date":"2026-03-29","startTime":"00:30","endTime":"03:30"},)"
            R"({"eventId":"c","summary":"Holiday","date":"2026-03-28","startTime":"13:00","endTime":"14:00"}],"requestId":"r1"})"));
}

TEST_F(EventRequestsTest, AWholeDayKeepsItsDateFarInTheEastAndAnIdThatIsNoTextIsLeftOut) {
    setTimeZone("Pacific/Auckland");
    calendar.add("c", "Holiday", "2026-03-28", "2026-03-29");
    deviceSends("calendarEventsRequest", {{"startDate", "2026-03-28"}, {"endDate", "2026-03-29"}, {"requestId", 7}});
    // Noon UTC is 01:00 on the 29th in Auckland, 13 hours ahead, yet the date sent is the event's
    // own. The requestId was a number, so the answer has none.
    EXPECT_TRUE(take().value(0).endsWith(R"("date":"2026-03-28","startTime":"01:00","endTime":"01:00"}]})"));
}

TEST_F(EventRequestsTest, AnEndThatIsNotAfterTheStartIsOneCalendarDayLater) {
    // An end equal to the start, or one that can't be read, becomes the same time on the next day.
    // In the third case that is 23 hours later, not 24, as the clocks go forward that night: 09:00
    // is 08:00 UTC before and 07:00 after.
    const QString cases[][3] = {{"09:00", "10:15", "2026-03-28T08:00:00Z 2026-03-28T09:15:00Z"},
                                {"23:00", "01:00", "2026-03-28T22:00:00Z 2026-03-29T00:00:00Z"},
                                {"09:00", "09:00", "2026-03-28T08:00:00Z 2026-03-29T07:00:00Z"},
                                {"09:00", "soon", "2026-03-28T08:00:00Z 2026-03-29T07:00:00Z"}};
    for (const auto &[start, end, times] : cases) {
        change("calendarEventCreate", "", "2026-03-28", start, end);
        EXPECT_EQ(timesOf("made"), times);
        EXPECT_THAT(take(), ElementsAre(success("Create", "made")));
    }
}

TEST_F(EventRequestsTest, ATimeThatIsLeftOutWhenTheClocksGoForwardBecomesTheNextOne) {
    // On the 29th there is nothing between 02:00 and 03:00 in Berlin, so 02:30 becomes 03:00,
    // which is 01:00 UTC. In the third case both times become that one, and the end isn't moved to
    // the next day, because as typed it was later than the start.
    const QString cases[][4] = {{"29", "02:30", "04:00", "2026-03-29T01:00:00Z 2026-03-29T02:00:00Z"},
                                {"29", "01:30", "02:30", "2026-03-29T00:30:00Z 2026-03-29T01:00:00Z"},
                                {"29", "02:10", "02:40", "2026-03-29T01:00:00Z 2026-03-29T01:00:00Z"},
                                {"28", "23:00", "02:30", "2026-03-28T22:00:00Z 2026-03-29T01:00:00Z"}};
    for (const auto &[day, start, end, times] : cases) {
        change("calendarEventCreate", "", "2026-03-" + day, start, end);
        EXPECT_EQ(timesOf("made"), times);
    }
}

TEST_F(EventRequestsTest, AnUpdateKeepsWhatTheDeviceDoesNotKnowOf) {
    calendar.add("trip", "Trip", "2026-04-01", "2026-04-05");
    calendar.events["trip"]["location"] = "Rome";
    QJsonObject expected = calendar.events["trip"];
    expected["summary"] = "Dentist";
    // 14:00 is noon UTC in summer time, which is how the device sees both ends of this whole-day
    // event. Such times count as unchanged, so the dates of all its days stay and just the title
    // is new.
    change("calendarEventUpdate", "trip", "2026-04-01", "14:00", "14:00");
    EXPECT_EQ(calendar.events["trip"], expected);

    // Now the end differs from what the device was shown, so the event gets real times. The
    // location has to survive this too.
    change("calendarEventUpdate", "trip", "2026-04-01", "14:00", "15:00");
    expected["start"] = QJsonObject{{"dateTime", "2026-04-01T12:00:00Z"}};
    expected["end"] = QJsonObject{{"dateTime", "2026-04-01T13:00:00Z"}};
    EXPECT_EQ(calendar.events["trip"], expected);
    EXPECT_THAT(take(), ElementsAre(success("Update", "trip"), success("Update", "trip")));
}

TEST_F(EventRequestsTest, AnIdReachesNothingButItsEvent) {
    // In an address, these would lead to the list of events or above it, not to one event; so no
    // request may go out.
    for (const char *id : {"", ".", ".."}) {
        change("calendarEventDelete", id, "", "", "");
        change("calendarEventUpdate", id, "2026-03-28", "09:00", "10:00");
    }
    EXPECT_THAT(web.requests, IsEmpty());

    calendar.add("a/../b?c#%2e", "Dentist", "2026-03-28");
    change("calendarEventDelete", "a/../b?c#%2e", "", "", "");
    // The id stays one part of the path: its slashes, "?" and "#" are encoded, and its "%" becomes
    // %25, so that "%2e" isn't read as a dot.
    EXPECT_TRUE(web.requests.value(0).url.toEncoded().endsWith("/events/a%2F..%2Fb%3Fc%23%252e"));
    EXPECT_THAT(calendar.events, IsEmpty());
    EXPECT_THAT(take(), ElementsAre(success("Delete", R"(a\/..\/b?c#%2e)")));
}

TEST_F(EventRequestsTest, WhatFailsGetsNoAnswerAndChangesNothing) {
    calendar.add("a", "Lunch", "2026-03-28T11:00:00Z");
    const auto before = calendar.events;
    // There is no 30 February, and the next request lacks its end date.
    deviceSends("calendarEventsRequest", {{"startDate", "2026-02-30"}, {"endDate", "2026-03-30"}});
    deviceSends("calendarEventsRequest", {{"startDate", "2026-03-28"}});
    // Lacks the other fields that change() sends, even if empty, so the event must survive.
    deviceSends("calendarEventDelete", {{"eventId", "a"}});
    change("calendarEventCreate", "", "2026-03-28", "25:00", "10:00");
    change("calendarEventUpdate", "a", "2026-03-28", "", "10:00");
    change("calendarEventUpdate", "unknown", "2026-03-28", "09:00", "10:00");
    change("calendarEventDelete", "unknown", "", "", "");
    // An error, a reply that isn't JSON, and JSON of another kind: a status of 200 alone doesn't
    // make a success.
    for (const Web::Reply &fault : {Web::Reply{500}, {200, "<html>"}, {200, R"({"kind":"calendar#acl"})"}}) {
        calendarFault = fault;
        deviceSends("calendarEventsRequest", {{"startDate", "2026-03-28"}, {"endDate", "2026-03-30"}});
        change("calendarEventCreate", "", "2026-03-28", "09:00", "10:00");
    }
    EXPECT_THAT(take(), IsEmpty());
    EXPECT_EQ(calendar.events, before);
}
