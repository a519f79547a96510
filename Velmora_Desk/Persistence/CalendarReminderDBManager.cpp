/*
 * Remembers in two tables which events have had their reminder on which day, and which reminders
 * were put off. The methods run their statements through the shared DBCentralManager and hand back
 * its outcome. A snooze enters through saveSnooze, is handed out by getOverdueSnoozes from its
 * time on, and stays until deleteSnooze or the clean-up of other days removes it.
 */
#include "Persistence/CalendarReminderDBManager.h"

namespace {

// In UTC, so that these texts sort as the moments do.
QString instantText(const QDateTime &moment) { return moment.toUTC().toString(Qt::ISODate); }

} // namespace

CalendarReminderDBManager::CalendarReminderDBManager(DBCentralManager &db, const Clock &clock) : db(db), clock(clock) {
    createTables();
}

void CalendarReminderDBManager::createTables() {
    db.run("CREATE TABLE IF NOT EXISTS ReminderSent ("
           "date TEXT NOT NULL, eventId TEXT NOT NULL, reminderKey TEXT, PRIMARY KEY(date, eventId));")
        .log("✅ ReminderSent table created.", "❌ Error creating table: ", "❌ prepare failed: ");
    db.run("CREATE TABLE IF NOT EXISTS PendingSnooze ("
           "eventId TEXT NOT NULL, date TEXT NOT NULL, summary TEXT, startTime TEXT, endTime TEXT, snoozeFireAt TEXT, "
           "PRIMARY KEY(eventId, date));")
        .log("✅ PendingSnooze table created.", "❌ Error creating table: ", "❌ prepare failed: ");
}

bool CalendarReminderDBManager::dropTables() {
    return db.run("DROP TABLE IF EXISTS ReminderSent;").log("🗑️ ReminderSent table dropped.", "❌ Drop failed: ") &&
           db.run("DROP TABLE IF EXISTS PendingSnooze;").log("🗑️ PendingSnooze table dropped.", "❌ Drop failed: ");
}

Found<bool> CalendarReminderDBManager::isReminderSent(const QString &date, const QString &eventId) {
    // A row counts by being there, whatever its reminderKey. No row becomes false, while a failed
    // read stays without a value, so that a caller can tell "not sent" from "unknown".
    const auto exists = [](const Row &) { return true; };
    return db.row("SELECT 1 FROM ReminderSent WHERE date = ? AND eventId = ?;", exists, date, eventId)
        .log("❌ isReminderSent prepare failed: ")
        .orDefault(false);
}

bool CalendarReminderDBManager::markReminderSent(const QString &date, const QString &eventId,
                                                 const QString &reminderKey) {
    return db
        .run("INSERT OR REPLACE INTO ReminderSent (date, eventId, reminderKey) VALUES (?, ?, ?);", date, eventId,
             reminderKey)
        .log(nullptr, "❌ markReminderSent step failed: ", "❌ markReminderSent prepare failed: ");
}

// On 2026-03-14 the rows of the 13th go, and those of the 15th too, as the test is for another
// day, not an earlier one. A snooze of another day goes even if its time is still to come.
bool CalendarReminderDBManager::deleteStaleRows() {
    const QString today = clock.now().date().toString(Qt::ISODate);
    // A placeholder can't stand for a table's name, so it is joined into the text: pass literals.
    const auto deleteFrom = [&](const QByteArray &table) {
        return db.run("DELETE FROM " + table + " WHERE date != ?;", today)
            .log(phrase("✅ deleteStaleRows (", table, ") succeeded"),
                 phrase("❌ deleteStaleRows (", table, ") failed: "),
                 phrase("❌ deleteStaleRows (", table, ") prepare failed: "));
    };
    return deleteFrom("ReminderSent") && deleteFrom("PendingSnooze");
}

bool CalendarReminderDBManager::saveSnooze(const PendingSnoozeRecord &record) {
    return db
        .run("INSERT OR REPLACE INTO PendingSnooze (eventId, date, summary, startTime, endTime, snoozeFireAt) "
             "VALUES (?, ?, ?, ?, ?, ?);",
             record.eventId, record.date, record.summary, record.startTime, record.endTime,
             instantText(record.snoozeFireAt))
        .log(nullptr, "❌ saveSnooze step failed: ", "❌ saveSnooze prepare failed: ");
}

Rows<PendingSnoozeRecord> CalendarReminderDBManager::getOverdueSnoozes() {
    // Read once, for the bound and the fallback alike. Texts are compared, in whole seconds of
    // UTC: 10:30 at +01:00 is stored as 2026-03-14T09:30:00Z.
    const QDateTime now = clock.now();
    const auto readSnooze = [&](const Row &row) {
        const QDateTime fireAt = QDateTime::fromString(row.text(5), Qt::ISODate);
        // The numbers follow the SELECT, the fields the struct: date is column 1 but comes fifth.
        return PendingSnoozeRecord{.eventId = row.text(0),
                                   .summary = row.text(2),
                                   .startTime = row.text(3),
                                   .endTime = row.text(4),
                                   .date = row.text(1),
                                   .snoozeFireAt = fireAt.isValid() ? fireAt : now};
    };
    return db
        .rows("SELECT eventId, date, summary, startTime, endTime, snoozeFireAt FROM PendingSnooze "
              "WHERE snoozeFireAt <= ?;",
              readSnooze, instantText(now))
        .log("❌ getOverdueSnoozes prepare failed: ");
}

// True also when no such snooze is stored. If the step fails, no line is written, and the return
// value alone tells of it.
bool CalendarReminderDBManager::deleteSnooze(const QString &date, const QString &eventId) {
    return db.run("DELETE FROM PendingSnooze WHERE date = ? AND eventId = ?;", date, eventId)
        .log(nullptr, nullptr, "❌ deleteSnooze prepare failed: ");
}
