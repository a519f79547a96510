#pragma once

#include "Persistence/DBCentralManager.h"
#include "Persistence/SettingsLines.h"

#include <algorithm>

// What a user has chosen, by column: 1 or 0 for a switch.
using Settings = QHash<QString, qint64>;

// A column, and the field of the device's record that goes with it. What is stored may follow from another field.
template <class Record>
struct SettingsColumn {
    using Stored = std::function<qint64(const Record &)>;

    template <class Field>
    SettingsColumn(const char *name, int standard, int initial, Field field, const Stored &stored = nullptr)
        : name(name), standard(standard), initial(initial), stored(stored ? stored : field),
          setField([field](Record &record, qint64 value) { field(record) = value; }),
          isSwitch(std::is_same_v<std::invoke_result_t<Field, Record &>, bool &>) {}

    QByteArray text(qint64 value) const {
        return isSwitch ? QByteArray(value == 1 ? "true" : "false") : QByteArray::number(value);
    }

    QByteArray name;
    int standard; // the default that the file names
    int initial;  // what a new user gets
    Stored stored;
    std::function<void(Record &, qint64)> setField;
    bool isSwitch;
};

// The field of a record that `path` leads to.
#define FIELD(path)                                                                                                    \
    [](auto &record) -> auto & { return record.path; }

template <class Record>
struct SettingsLayout {
    QByteArray table;
    QList<SettingsColumn<Record>> columns;
    SettingsLines lines;
    bool hasUsername = false; // in a column of its own, which nobody reads
};

// A table with one row of settings for each user. A row begins with the initial values and is then changed one column
// at a time; the device replaces all rows at once.
template <class Record>
class SettingsTable {
public:
    SettingsTable(DBCentralManager &db, const SettingsLayout<Record> &layout) : db(db), layout(layout) {
        createTable();
    }

    void createTable() {
        QByteArray columns = layout.hasUsername ? "username TEXT, " : "";
        for (const auto &column : layout.columns)
            columns += column.name + " INTEGER DEFAULT " + QByteArray::number(column.standard) + ", ";
        report(db.run("CREATE TABLE IF NOT EXISTS " + layout.table + " (userId INTEGER PRIMARY KEY, " + columns +
                      "FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);"),
               lines.created, lines.notCreated, lines.notCreated);
    }

    bool dropTable() {
        return report(db.run("DROP TABLE IF EXISTS " + layout.table + ";"), lines.dropped, lines.notDropped,
                      lines.notDropped);
    }

    Found<bool> recordExists(qint64 userId) {
        const auto exists =
            db.value<bool>("SELECT EXISTS(SELECT 1 FROM " + layout.table + " WHERE userId = ?);", userId);
        if (exists.failed())
            write(lines.notLookedUp, {{"error", exists.error}});
        return exists;
    }

    // Makes the user's row, with the initial values, in place of any that there is.
    bool initializeSettings(qint64 userId, const QString &username = {}) {
        return report(insert(userId, username, [](const auto &column) { return column.initial; }), lines.initialized,
                      lines.notInitialized, lines.initializeNotPrepared, {{"userId", QByteArray::number(userId)}});
    }

    // The same, unless there is one. False when that can't be told.
    bool ensureRow(qint64 userId, const QString &username = {}) {
        return db.transaction([&] {
            const Found<bool> exists = recordExists(userId);
            return !exists.failed() && (*exists || initializeSettings(userId, username));
        });
    }

    // Applies `rule` to the row as it is stored now, which is made if there is none, and stores the columns that it has
    // changed; all of them or none. Gives the new row, or nothing when that hasn't worked.
    std::optional<Settings> change(qint64 userId, const std::function<void(Settings &)> &rule) {
        Found<Settings> row;
        const bool isStored = db.transaction([&] {
            if (!ensureRow(userId) || !(row = read(userId)))
                return false;
            const Settings before = *row;
            rule(*row);
            return std::ranges::all_of(layout.columns, [&](const auto &column) {
                const qint64 value = row->value(column.name);
                return value == before.value(column.name) || bool(updateSetting(userId, column.name, value));
            });
        });
        return isStored ? std::optional(*row) : std::nullopt;
    }

    // A user without a row stays without one: that goes well, and changes no rows.
    Outcome updateSetting(qint64 userId, const QString &name, qint64 value) {
        const auto column = std::ranges::find(layout.columns, name.toUtf8(), &SettingsColumn<Record>::name);
        if (column == layout.columns.end()) {
            const Outcome refused{Outcome::NotPrepared, "no such column: " + name.toUtf8()};
            write(lines.updateNotPrepared, {{"column", name.toUtf8()}, {"error", refused.error}});
            return refused;
        }
        const Outcome outcome =
            db.run("UPDATE " + layout.table + " SET " + column->name + " = ? WHERE userId = ?;", value, userId);
        report(outcome, lines.updated, lines.notUpdated, lines.updateNotPrepared,
               {{"column", column->name}, {"value", column->text(value)}, {"userId", QByteArray::number(userId)}});
        return outcome;
    }

    Found<Settings> fetchSettings(qint64 userId) {
        const auto settings = read(userId);
        Values values{{"userId", QByteArray::number(userId)}};
        if (settings)
            for (const auto &column : layout.columns)
                values.append({column.name, column.text(settings->value(column.name))});
        if (!settings.failed())
            write(settings ? lines.found : lines.notFound, values);
        return settings;
    }

    // The settings as the device's record. A user without a row has the initial values.
    Found<Record> fetchRecord(qint64 userId) {
        const auto settings = read(userId);
        if (settings.failed())
            return {.error = settings.error};
        return {recordOf(userId, settings.value_or(Settings()))};
    }

    // The same of these settings; a column that they lack has its initial value.
    Record recordOf(qint64 userId, const Settings &settings) const {
        Record record{.userId = userId};
        for (const auto &column : layout.columns)
            column.setField(record, settings.value(column.name, column.initial));
        return record;
    }

    // The columns that are on or off, in the table's order.
    QStringList switches() const {
        QStringList names;
        for (const auto &column : layout.columns)
            if (column.isSwitch)
                names += column.name;
        return names;
    }

    // Stores all items or none.
    bool insertOrUpdateAll(const QList<Record> &items) {
        const bool stored = db.transaction([&] {
            return std::ranges::all_of(items, [&](const Record &item) {
                return report(insert(item.userId, {}, [&](const auto &column) { return column.stored(item); }), nullptr,
                              lines.notInitialized, lines.initializeNotPrepared);
            });
        });
        write(stored ? lines.stored : lines.notStored, {{"count", QByteArray::number(items.size())}});
        return stored;
    }

    // Stores these in place of all rows, of every user, or leaves them as they were.
    bool replaceAll(const QList<Record> &items) {
        return db.transaction([&] { return deleteAll() && insertOrUpdateAll(items); });
    }

    bool deleteAll() {
        return report(db.run("DELETE FROM " + layout.table + ";"), lines.emptied, lines.notEmptied, lines.notEmptied);
    }

protected:
    DBCentralManager &db;

private:
    using Values = QList<std::pair<QByteArray, QByteArray>>;

    void write(QByteArray line, const Values &values) const {
        line.replace("{table}", layout.table).replace("{subject}", QByteArray(layout.table).replace("Settings", ""));
        for (const auto &[name, value] : values)
            line.replace(QByteArray("{" + name + "}"), value);
        if (!line.isEmpty())
            logLine(line);
    }

    bool report(const Outcome &outcome, const char *done, const char *failed, const char *notPrepared,
                Values values = {}) const {
        values.append({"error", outcome.error});
        write(outcome ? done : outcome.step == Outcome::Failed ? failed : notPrepared, values);
        return bool(outcome);
    }

    Found<Settings> read(qint64 userId) {
        QByteArrayList names;
        for (const auto &column : layout.columns)
            names += column.name;
        const auto readRow = [&](const Row &row) {
            Settings settings;
            for (int index = 0; const auto &column : layout.columns) {
                settings.insert(column.name, column.isSwitch ? row.flag(index) : row.integer(index));
                ++index;
            }
            return settings;
        };
        auto settings =
            db.row("SELECT " + names.join(", ") + " FROM " + layout.table + " WHERE userId = ?;", readRow, userId);
        if (settings.failed())
            write(lines.notRead, {{"error", settings.error}});
        return settings;
    }

    Outcome insert(qint64 userId, const QString &username, const auto &valueOf) {
        QByteArray names, values;
        for (const auto &column : layout.columns) {
            names += ", " + column.name;
            values += ", " + QByteArray::number(valueOf(column));
        }
        const QByteArray into = "INSERT OR REPLACE INTO " + layout.table;
        if (layout.hasUsername)
            return db.run(into + " (userId, username" + names + ") VALUES (?, ?" + values + ");", userId, username);
        return db.run(into + " (userId" + names + ") VALUES (?" + values + ");", userId);
    }

    const SettingsLayout<Record> &layout;
    const SettingsLines &lines = layout.lines;
};
