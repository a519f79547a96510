/*
 * When the database reports faults, has it renewed if it is damaged and tells of that; if it can't
 * be renewed, it complains, but only once.
 */
#include "Hub/DatabaseWatch.h"

DatabaseWatch::DatabaseWatch(Tables &tables, Queue &main)
    : tables(tables), faults(tables.db.faultListeners.add(main, [this] { check(); })) {
    if (tables.db.faultCount() > 0) // when the tables were made
        tables.db.faultListeners.notify();
}

void DatabaseWatch::check() {
    DBCentralManager &db = tables.db;
    // A notice without any new fault ends here.
    if (std::exchange(knownFaults, db.faultCount()) == db.faultCount())
        return;
    const auto makeTables = [&] {
        knownFaults = db.faultCount(); // those of the old file
        tables.createMissing();
    };
    if (db.renewIfDamaged(makeTables))
        Q_EMIT renewed();
    else if (!std::exchange(hasComplained, true))
        Q_EMIT failing();
}
