#include "Hub/DeliveryMark.h"

#include "Base/Files.h"

#include <QFile>

namespace {

// In seconds, as far as the clock goes forward. 0: there has been no delivery.
using Time = quint32;

Time timeIn(const QString &file) { return contentOf(file).toUInt(); }

// The file's head has room for one number of this program's own.
Found<qint64> timeIn(DBCentralManager &db) { return db.value<qint64>("PRAGMA user_version;"); }

bool store(Time time, DBCentralManager &db) {
    return bool(db.run("PRAGMA user_version = " + QByteArray::number(qint32(time)) + ';'));
}

// In place, and without waiting for the disk: it happens while the pointer moves. After a power failure, the database
// may lack its last moments as well.
bool store(Time time, const QString &path) {
    QFile file(path);
    return file.open(QFile::ReadWrite | QFile::Unbuffered) && file.write(QByteArray::number(time)) > 0;
}

} // namespace

// After a crash, the database may be ahead.
bool DeliveryMark::isLatest() {
    const Time latest = timeIn(file);
    const auto here = timeIn(db);
    return here && (latest == 0 ? *here == 0 : Time(*here) >= latest);
}

void DeliveryMark::renew() {
    if (isLatest())
        begin();
}

void DeliveryMark::begin() {
    const Time before = timeIn(file);
    Time now = clock.now().toSecsSinceEpoch();
    // Both sides may deliver at once: each time is a later one, and the file's is never ahead of the database's.
    const auto goOn = [&] {
        now = std::max({now, before + 1, Time(timeIn(db).value_or(0)) + 1});
        return store(now, db);
    };
    if (db.transaction(goOn) && !store(now, file) && before == 0)
        store(0, db); // or it would pass for old at each start
}
