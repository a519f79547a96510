#include "Persistence/DatabaseWatch.h"

#include "Platform/Files/Places.h"

DatabaseWatch::DatabaseWatch(Tables &tables, Queue &main)
    : tables(tables), faults(tables.db.faultListeners.add(main, [this] { check(); })) {
    if (tables.db.faultCount() > 0) // when the tables were made
        tables.db.faultListeners.notify();
}

void DatabaseWatch::check() {
    DBCentralManager &db = tables.db;
    const bool hasFileFailed = std::exchange(knownFaults, db.faultCount()) != db.faultCount();
    const auto makeTables = [&] {
        knownFaults = db.faultCount(); // those of the old file
        tables.createMissing();
    };
    Places::restoreDataFolder();
    if (hasFileFailed && db.renewIfLost(makeTables)) {
        hasComplained = true; // what still comes is about the old file
        Q_EMIT renewed();
    } else if (!std::exchange(hasComplained, true)) {
        Q_EMIT failing();
    }
}
