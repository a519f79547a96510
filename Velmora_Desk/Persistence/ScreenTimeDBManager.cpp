#include "Persistence/ScreenTimeDBManager.h"

#include <QLocale>

namespace {

QString durationText(qint64 seconds) {
    const QString minutes = QString::number(seconds % 3600 / 60) + u'm';
    return seconds < 3600 ? minutes : QString::number(seconds / 3600) + "h " + minutes;
}

ScreenTimeHourResponseItem readHour(const Row &row) {
    const int hour = int(row.integer(0));
    return {.hour_slot = hour,
            .active_seconds = row.integer(1),
            .formatted_time = durationText(row.integer(1)),
            .time_range = QString::asprintf("%02d:00 - %02d:00", hour, (hour + 1) % 24)};
}

ScreenTimeResponseItem readDay(const Row &row) {
    return {.date = row.text(0), .active_seconds = row.integer(1), .formatted_time = durationText(row.integer(1))};
}

} // namespace

ScreenTimeDBManager::ScreenTimeDBManager(DBCentralManager &db) : db(db) { createTable(); }

void ScreenTimeDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS ScreenTime ("
           "date TEXT NOT NULL, hour_slot INTEGER NOT NULL, active_seconds INTEGER NOT NULL DEFAULT 0, "
           "PRIMARY KEY(date, hour_slot));")
        .log("✅ ScreenTime table created.", nullptr);
}

bool ScreenTimeDBManager::dropTable() { return bool(db.run("DROP TABLE IF EXISTS ScreenTime;")); }

bool ScreenTimeDBManager::addActiveSeconds(const QString &date, int hourSlot, qint64 seconds) {
    return bool(db.run("INSERT INTO ScreenTime (date, hour_slot, active_seconds) VALUES (?, ?, ?) ON CONFLICT "
                       "(date, hour_slot) DO UPDATE SET active_seconds = active_seconds + excluded.active_seconds;",
                       date, hourSlot, seconds));
}

Found<ScreenTimeResponseItem> ScreenTimeDBManager::dayReport(const QString &date) {
    const auto hours =
        db.rows("SELECT hour_slot, active_seconds FROM ScreenTime WHERE date = ? ORDER BY hour_slot;", readHour, date);
    if (hours.failed())
        return {.error = hours.error};
    qint64 total = 0;
    for (const ScreenTimeHourResponseItem &hour : hours)
        total += hour.active_seconds;
    return {ScreenTimeResponseItem{
        .date = date, .active_seconds = total, .formatted_time = durationText(total), .hourly_data = hours}};
}

Rows<ScreenTimeResponseItem> ScreenTimeDBManager::monthReport(int year, int month) {
    return db.rows("SELECT date, SUM(active_seconds) FROM ScreenTime WHERE date LIKE ? GROUP BY date ORDER BY date;",
                   readDay, QString::asprintf("%04d-%02d-%%", year, month));
}

Rows<ScreenTimeResponseItem> ScreenTimeDBManager::yearReport(int year) {
    const auto readMonth = [](const Row &row) { return std::pair(row.integer(0), row.integer(1)); };
    const auto used = db.rows("SELECT strftime('%m', date) AS month, SUM(active_seconds) "
                              "FROM ScreenTime WHERE date LIKE ? GROUP BY month;",
                              readMonth, QString::asprintf("%04d-%%", year));
    if (used.failed())
        return {{}, used.error};
    const QHash<qint64, qint64> totals(used.begin(), used.end());

    Rows<ScreenTimeResponseItem> months;
    for (int month = 1; month <= 12; ++month)
        months += {.month_name = QLocale::c().monthName(month, QLocale::ShortFormat),
                   .active_seconds = totals.value(month),
                   .formatted_time = durationText(totals.value(month))};
    return months;
}
