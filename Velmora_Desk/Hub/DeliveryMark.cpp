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
    const Time last = std::max(before, Time(timeIn(db).value_or(0)));
    const Time now = std::max(Time(clock.now().toSecsSinceEpoch()), last + 1);
    if (store(now, db) && !store(now, file) && before == 0)
        store(0, db); // or it would pass for old at each start
}
