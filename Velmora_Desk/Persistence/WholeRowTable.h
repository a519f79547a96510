#pragma once

#include "Persistence/DBCentralManager.h"

#include <algorithm>

// A table with one row of settings for each user that is always written whole.
template <class Record>
class WholeRowTable {
public:
    virtual ~WholeRowTable() = default;

    bool dropTable() { return db.run("DROP TABLE IF EXISTS " + table + ";").log(nullptr, "❌ Drop table failed: "); }

    virtual bool upsert(const Record &record) = 0;
    // Applies `rule` to the row as it is stored now, or to `standard` where there is none, and stores it. Gives the new
    // row, or nothing when that hasn't worked.
    std::optional<Record> change(const Record &standard, const std::function<void(Record &)> &rule) {
        std::optional<Record> row;
        const bool isStored = db.transaction([&] {
            row = fetch(standard.userId).orDefault(standard);
            if (row)
                rule(*row);
            return row && upsert(*row);
        });
        return isStored ? row : std::nullopt;
    }
    // Stores all of them or none.
    bool saveAll(const QList<Record> &records) {
        return db.transaction(
            [&] { return std::ranges::all_of(records, [&](const Record &record) { return upsert(record); }); });
    }
    // Stores these in place of all that there are, or leaves those.
    bool replaceAll(const QList<Record> &records) {
        return db.transaction([&] { return deleteAll() && saveAll(records); });
    }
    bool deleteAll() { return db.run("DELETE FROM " + table + ";").log(nullptr, "❌ Delete all failed: "); }

    Found<Record> fetch(qint64 userId) {
        return db.row("SELECT * FROM " + table + " WHERE userId = ?;", read, userId)
            .log("❌ Get data by userId failed: ");
    }
    Rows<Record> fetchAll() { return db.rows("SELECT * FROM " + table + ";", read).log("❌ Get all data failed: "); }

protected:
    using Read = Record (*)(const Row &);
    WholeRowTable(DBCentralManager &db, const QByteArray &table, Read read) : db(db), table(table), read(read) {}

    DBCentralManager &db;

private:
    const QByteArray table;
    const Read read;
};
