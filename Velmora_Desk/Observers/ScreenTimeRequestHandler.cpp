#include "Observers/ScreenTimeRequestHandler.h"

#include <QDate>

ScreenTimeRequestHandler::ScreenTimeRequestHandler(DataCentralManager &hub, ScreenTimeDBManager &table)
    : hub(hub), table(table) {
    hub.on("ScreenTimeRequest", [this](const Message &message) { handleRequest(message); });
}

void ScreenTimeRequestHandler::handleRequest(const Message &message) {
    const auto request = message.as<ScreenTimeRequestModel>();
    if (!request)
        return logLine("❌ [ScreenTime] Failed to decode request");
    ScreenTimeResponseModel response{.method = "response", .dataType = "ScreenTimeResponse"};
    for (const ScreenTimeRequestItem &question : request->screenTimeRequestData) {
        const Rows<ScreenTimeResponseItem> items = answer(question);
        if (items.failed())
            return logLine("❌ [ScreenTime] Failed to read: ", items.error);
        response.screenTimeData += items;
    }
    hub.send(response);
    logLine("[ScreenTime] Sent response with ", response.screenTimeData.size(), " items");
}

// A date that can't be read has no answer.
Rows<ScreenTimeResponseItem> ScreenTimeRequestHandler::answer(const ScreenTimeRequestItem &question) {
    const QString type = question.type.toLower();
    if (type == "day" || type == "date")
        return dayReports({question.date});
    if (type == "week") {
        QStringList days;
        const QDate date = QDate::fromString(question.date, "yyyy-MM-dd");
        const QDate sunday = date.addDays(-(date.dayOfWeek() % 7));
        for (int day = 0; day < 7 && date.isValid(); ++day)
            days += sunday.addDays(day).toString("yyyy-MM-dd");
        return dayReports(days);
    }

    const QStringList parts = question.date.split('-');
    bool isYear = false, isMonth = false;
    const int year = parts[0].toInt(&isYear), month = parts.value(1).toInt(&isMonth);
    if (type == "month")
        return isYear && isMonth ? table.monthReport(year, month) : Rows<ScreenTimeResponseItem>();
    if (type == "year")
        return isYear ? table.yearReport(year) : Rows<ScreenTimeResponseItem>();
    logLine("⚠️ [ScreenTime] Unknown type: ", question.type);
    return {};
}

Rows<ScreenTimeResponseItem> ScreenTimeRequestHandler::dayReports(const QStringList &dates) {
    Rows<ScreenTimeResponseItem> days;
    for (const QString &date : dates) {
        const auto day = table.dayReport(date);
        if (!day)
            return {{}, day.error};
        days += *day;
    }
    return days;
}
