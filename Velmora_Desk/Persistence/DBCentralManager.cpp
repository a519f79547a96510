#include "Persistence/DBCentralManager.h"

#include <QFileInfo>

#include <sqlite3.h>

#include <unistd.h>

namespace {

constexpr int longestWaitForOtherWriters = 1000; // milliseconds

// Whoever puts back an old file gives it its old time again, which the system notes as a change of this moment. Writing
// leaves the same time in both.
bool isPutBack(const QFileInfo &file) { return file.lastModified().secsTo(file.metadataChangeTime()) > 2; }

// Its lower half, in milliseconds; 0 where the file system doesn't know it.
qint32 birthOf(const QFileInfo &file) {
    const QDateTime time = file.birthTime();
    return time.isValid() ? qint32(time.toMSecsSinceEpoch()) : 0;
}

// With a write-ahead log a commit doesn't wait for the disk, and readers hold up nobody. A crash leaves a whole file.
constexpr auto journalSettings = "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;";

bool isFaultOfTheValues(int code) {
    return code == SQLITE_CONSTRAINT || code == SQLITE_MISMATCH || code == SQLITE_TOOBIG;
}

} // namespace

bool Row::isNull(int column) const { return sqlite3_column_type(statement, column) == SQLITE_NULL; }
qint64 Row::integer(int column) const { return sqlite3_column_int64(statement, column); }

QByteArray Row::bytes(int column) const {
    const auto text = reinterpret_cast<const char *>(sqlite3_column_text(statement, column));
    return QByteArray(text, sqlite3_column_bytes(statement, column));
}

DBCentralManager::DBCentralManager(const QString &path) : path(path), seal(path + "-seal") { open(); }

void DBCentralManager::open() {
    const QFileInfo before(path);
    const bool isNew = before.size() == 0, isOld = isPutBack(before);
    const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_FULLMUTEX;
    if (sqlite3_open_v2(path.toUtf8().constData(), &db, flags, nullptr) == SQLITE_OK) {
        logLine("✅ Database opened in FULL MUTEX mode");
        sqlite3_busy_timeout(db, longestWaitForOtherWriters);
        sqlite3_exec(db, journalSettings, nullptr, nullptr, nullptr);
        // It is called in the middle of the commit. Who reads then waits for the end of it.
        const auto notify = [](void *listeners) {
            static_cast<Listeners *>(listeners)->notify();
            return 0;
        };
        sqlite3_commit_hook(db, notify, &changes);
        birth = birthOf(QFileInfo(path));
        isIncomplete = false;
        if (isNew || isOld)
            setWhole(isNew);
        else if (!QFile::exists(seal) && isWhole()) // it is from before there were seals
            setWhole(true);
        if (isOld) // the file itself has to change, or it would pass for put back again after a crash
            sqlite3_wal_checkpoint_v2(db, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
    } else if (db) {
        logLine("❌ SQLite error: ", sqlite3_errmsg(db));
        sqlite3_close(db);
        db = nullptr;
    }
    logLine("📂 Final DB Path: ", path);
    logLine("📄 DB Exists: ", QFileInfo::exists(path));
}

DBCentralManager::~DBCentralManager() { close(); }

void DBCentralManager::close() {
    earlierChanges = changeCount() + 1;
    // If the file has moved, the library leaves the log as it is: it would be missing there, and spoil the one that is
    // here now.
    if (db)
        sqlite3_wal_checkpoint_v2(db, nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr);
    sqlite3_close(std::exchange(db, nullptr));
}

void DBCentralManager::flush() const {
    if (QFile log(path + "-wal"); log.open(QFile::ReadOnly))
        fdatasync(log.handle());
}

// The file's head has room for one number of this program's own.
bool DBCentralManager::isWhole() { return !isIncomplete && value<qint64>("PRAGMA user_version;") == markOfWhole(); }

// Without the seal, or with another one, it is another number.
qint32 DBCentralManager::markOfWhole() const {
    const QFileInfo file(seal);
    return birth ^ (file.exists() ? birthOf(file) | 1 : 0);
}

// On a full disk nothing can be written, but a file can always be deleted.
bool DBCentralManager::setWhole(bool isWhole) {
    isIncomplete = !isWhole;
    const bool isNewSeal = isWhole && QFile(seal).open(QFile::WriteOnly | QFile::NewOnly);
    const qint32 mark = markOfWhole();
    const bool isNoted = bool(run("PRAGMA user_version = " + QByteArray::number(isWhole ? mark : ~mark) + ';'));
    if (!isNoted && (isNewSeal || !isWhole))
        QFile::remove(seal);
    return isNoted;
}

void DBCentralManager::addColumnIfMissing(const QByteArray &table, const QByteArray &column, const QByteArray &type) {
    const auto columns = rows("PRAGMA table_info(" + table + ");", [](const Row &row) { return row.bytes(1); });
    if (!columns.contains(column))
        run("ALTER TABLE " + table + " ADD COLUMN " + column + " " + type + ";")
            .log(phrase("✅ ", table, ": ", column, " column added."), phrase("❌ Add ", column, " column failed: "));
}

bool DBCentralManager::transaction(const std::function<bool()> &work) {
    const std::lock_guard lock(mutex);
    const bool outer = depth == 0;
    if (!run(outer ? "BEGIN TRANSACTION" : "SAVEPOINT inner_work").log(nullptr, "❌ Failed to begin transaction: "))
        return false;

    ++depth;
    const qint64 faultsBefore = faults;
    const bool worked = work() && faults == faultsBefore;
    --depth;

    if (outer) {
        for (sqlite3_stmt *statement : std::as_const(prepared))
            sqlite3_finalize(statement);
        prepared.clear();
    }
    if (worked && run(outer ? "COMMIT" : "RELEASE inner_work").log(nullptr, "❌ Failed to commit transaction: "))
        return true;
    if (outer)
        return run("ROLLBACK"), false;
    return run("ROLLBACK TO inner_work"), run("RELEASE inner_work"), false;
}

qint64 DBCentralManager::changeCount() {
    const std::lock_guard lock(mutex);
    return earlierChanges + (db ? sqlite3_total_changes64(db) : 0);
}

qint64 DBCentralManager::lastInsertId() {
    const std::lock_guard lock(mutex);
    return db ? sqlite3_last_insert_rowid(db) : 0;
}

bool DBCentralManager::renewIfLost(const std::function<void()> &makeTables) {
    const std::lock_guard lock(mutex);
    const bool isGone = !db || isReplaced();
    if (!std::exchange(isDamaged, false) && !isGone)
        return false;
    close();
    const bool isOther = isGone || setAside(), isEmpty = QFileInfo(path).size() == 0;
    open();
    if (!isOther || !db)
        return false;
    makeTables();
    if (isEmpty)
        setWhole(false); // what was in the old one is missing
    return true;
}

// What is written to a file that has been deleted is lost with the end of the program.
bool DBCentralManager::isReplaced() const {
    int isReplaced = false;
    sqlite3_file_control(db, nullptr, SQLITE_FCNTL_HAS_MOVED, &isReplaced);
    return isReplaced;
}

bool DBCentralManager::setAside() {
    QString aside = path + ".damaged";
    for (int number = 2; QFile::exists(aside); ++number)
        aside = path + ".damaged-" + QString::number(number);
    if (!QFile::rename(path, aside))
        return false;
    logLine("❌ The database is damaged. It is kept as ", aside);
    QFile::rename(path + "-wal", aside + "-wal");
    QFile::remove(path + "-shm");
    return true;
}

Outcome DBCentralManager::step(const QByteArray &sql, const Visit &visit, const Bind &bind) {
    const std::lock_guard lock(mutex);
    if (!db) {
        noteFault();
        return {Outcome::NotPrepared, "the database is not open"};
    }
    if (depth == 0 && isReplaced()) {
        noteFault();
        return {Outcome::NotPrepared, "another file has taken the place of the database"};
    }
    // A full disk, among others, makes the library end the transaction by itself. What follows must not be stored
    // alone.
    if (depth > 0 && sqlite3_get_autocommit(db))
        return {Outcome::NotPrepared, "the transaction was rolled back"};

    sqlite3_stmt *const kept = prepared.value(sql);
    sqlite3_stmt *statement = kept && !sqlite3_stmt_busy(kept) ? kept : nullptr;
    if (!statement && sqlite3_prepare_v2(db, sql.constData(), int(sql.size()), &statement, nullptr) != SQLITE_OK)
        return failure(Outcome::NotPrepared);

    bind(statement);
    const qint64 changesBefore = sqlite3_total_changes64(db);
    int result;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
        if (!visit || !visit(Row(statement)))
            break;
    }
    const Outcome outcome = result == SQLITE_ROW || result == SQLITE_DONE
                                ? Outcome{.changedRows = sqlite3_total_changes64(db) - changesBefore}
                                : failure(Outcome::Failed);

    sqlite3_reset(statement);
    if (depth > 0 && !kept && !prepared.contains(sql))
        prepared.insert(sql, statement);
    else if (statement != kept)
        sqlite3_finalize(statement);
    return outcome;
}

Outcome DBCentralManager::failure(Outcome::Step step) {
    const int code = sqlite3_errcode(db);
    isDamaged = isDamaged || code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
    if (!isFaultOfTheValues(code))
        noteFault();
    return {step, sqlite3_errmsg(db)};
}

void DBCentralManager::noteFault() {
    ++faults;
    faultListeners.notify();
}

void DBCentralManager::bind(sqlite3_stmt *statement, int index, qint64 value) {
    sqlite3_bind_int64(statement, index, value);
}

void DBCentralManager::bind(sqlite3_stmt *statement, int index, const QByteArray &text) {
    sqlite3_bind_text64(statement, index, text.constData(), sqlite3_uint64(text.size()), SQLITE_STATIC, SQLITE_UTF8);
}

void DBCentralManager::bind(sqlite3_stmt *statement, int index, std::nullopt_t) { sqlite3_bind_null(statement, index); }
