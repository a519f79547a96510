/*
 * Keeps events in memory and answers calendar requests from them. answer() goes by the method and
 * the path: it lists the events between two times, or reads, makes, changes or removes a single
 * one in the shared map, which add() can fill beforehand.
 */
#pragma once

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUrlQuery>

// A person's primary calendar, as its service answers for it.
struct TestCalendar {
    static inline const QString path = "/calendar/v3/calendars/primary/events";

    // A start or an end is a moment, or a day for a whole one.
    void add(const QString &id, const QString &summary, const QString &start, const QString &end = {}) {
        const auto time = [](const QString &text) {
            return QJsonObject{{text.contains('T') ? "dateTime" : "date", text}};
        };
        QJsonObject &event = events[id] = {{"kind", "calendar#event"}, {"id", id}, {"start", time(start)}};
        if (!summary.isEmpty())
            event["summary"] = summary;
        if (!end.isEmpty())
            event["end"] = time(end);
    }

    // The status and the body.
    std::pair<int, QByteArray> answer(const QByteArray &method, const QUrl &url, const QByteArray &body) {
        if (url.path() == path && method == "GET")
            return {200, QJsonDocument(list(QUrlQuery(url))).toJson()};
        // The id is what follows the path and a slash: /events/abc gives abc. A new event gets the
        // id "made", so a second POST replaces the first.
        const QString id = method == "POST" ? "made" : url.path().mid(path.size() + 1);
        if (!url.path().startsWith(path) || (method != "POST" && !events.contains(id)))
            return {404, R"({"error":{"code":404}})"};
        if (method == "DELETE")
            return events.remove(id), std::pair(204, QByteArray());
        // The body replaces the whole event, and the id is put back since the body may lack it.
        if (method != "GET")
            (events[id] = QJsonDocument::fromJson(body).object())["id"] = id;
        return {200, QJsonDocument(events[id]).toJson()};
    }

    QMap<QString, QJsonObject> events; // listed by their ids

private:
    QJsonObject list(const QUrlQuery &query) const {
        const auto moment = [](const QString &text) { return QDateTime::fromString(text, Qt::ISODate); };
        const auto momentOf = [&](const QJsonValue &time) {
            return moment(time["dateTime"].toString(time["date"].toString()));
        };
        // Full decoding turns %2B back into the plus of an offset such as +01:00.
        const auto bound = [&](const char *name) { return moment(query.queryItemValue(name, QUrl::FullyDecoded)); };
        QJsonArray items;
        for (const QJsonObject &event : events) {
            // An event without an end counts as ending where it starts.
            const QDateTime start = momentOf(event["start"]), end = std::max(start, momentOf(event["end"]));
            // Touching is not enough: an event from 10:00 to 11:00 is left out when timeMin is
            // 11:00.
            if (start < bound("timeMax") && end > bound("timeMin"))
                items += event;
        }
        return {{"kind", "calendar#events"}, {"items", items}};
    }
};
