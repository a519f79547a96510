#pragma once

#include "Base/Listeners.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Models/Record.h"

#include <QHash>

#include <algorithm>
#include <functional>
#include <mutex>

struct sqlite3;
struct sqlite3_stmt;

// What became of a statement that returns no rows.
struct Outcome {
    enum Step { Done, NotPrepared, Failed };

    Step step = Done;
    QByteArray error;       // the library's message, when the step is not Done
    qint64 changedRows = 0; // inserted, updated or deleted

    explicit operator bool() const { return step == Done; }

    // Writes the console line for what happened, and answers whether it went well. Each is a text, a phrase or null,
    // which writes nothing; failures end with the library's message.
    bool log(const auto &done, const auto &failed) const { return log(done, failed, failed); }
    bool log(const auto &done, const auto &failed, const auto &notPrepared) const {
        if (step == Done)
            write(done, "");
        else
            step == Failed ? write(failed, error) : write(notPrepared, error);
        return step == Done;
    }

private:
    static void write(std::nullptr_t, const auto &) {}
    static void write(const auto &text, const auto &error) { logLine(text, error); }
};

// One row of a result, while it is being read.
class Row {
public:
    explicit Row(sqlite3_stmt *statement) : statement(statement) {}

    bool isNull(int column) const;
    qint64 integer(int column) const;
    bool flag(int column) const { return integer(column) == 1; }
    QString text(int column) const { return QString::fromUtf8(bytes(column)); }
    QByteArray bytes(int column) const; // empty for NULL

    template <class T>
    T value(int column) const {
        if constexpr (std::is_same_v<T, QString>)
            return text(column);
        else if constexpr (std::is_same_v<T, bool>)
            return flag(column);
        else
            return integer(column);
    }

private:
    sqlite3_stmt *statement;
};

// A list that was read from the database. A read that failed is empty too, but says so.
template <class T>
struct Rows : QList<T> {
    QByteArray error; // the library's message; empty when the read went well

    bool failed() const { return !error.isEmpty(); }

    // Writes `text` and the message if the read failed.
    Rows log(const char *text) && {
        if (failed())
            logLine(text, error);
        return std::move(*this);
    }
};

// One record that was read from the database, or none. A read that failed gives none too, but says so.
template <class T>
struct Found : std::optional<T> {
    QByteArray error;

    bool failed() const { return !error.isEmpty(); }

    // Not for a flag, where it would be taken for the flag itself: write `flag == true`, or ask `failed()`.
    explicit operator bool() const requires(!std::is_same_v<T, bool>) { return this->has_value(); }

    // `standard` where nothing is stored. A read that failed still gives none.
    Found orDefault(const T &standard) const { return failed() ? *this : Found{this->value_or(standard)}; }

    Found log(const char *text) && {
        if (failed())
            logLine(text, error);
        return std::move(*this);
    }
};

// Owns the one connection to the database file. Table managers run their statements through it; it prepares, binds,
// steps and finalizes them. Usable from any thread: a statement has the connection for itself from its first step to
// its last, a transaction from its begin to its end.
class DBCentralManager {
public:
    // Opens the file, creating it if need be. When that fails, every operation fails, and nothing else happens.
    explicit DBCentralManager(const QString &path);
    ~DBCentralManager();
    DBCentralManager(const DBCentralManager &) = delete;

    // Runs a statement that returns no rows. Values go to the placeholders in order: integers, booleans (1 and 0),
    // texts, UUIDs, and std::nullopt or an empty std::optional for NULL.
    template <class... Values>
    Outcome run(const QByteArray &sql, const Values &...values) {
        return execute(sql, nullptr, values...);
    }

    // Reads all rows; `make` turns each into a value.
    template <class Make, class... Values>
    auto rows(const QByteArray &sql, Make make, const Values &...values) {
        using T = std::decay_t<decltype(make(std::declval<Row>()))>;
        return collect<T>(
            sql, [&](QList<T> &list, const Row &row) { list += make(row); }, values...);
    }

    // Reads all rows into a list of what they belong to: `add` gets the list so far and the next row.
    template <class T, class Add, class... Values>
    Rows<T> collect(const QByteArray &sql, Add add, const Values &...values) {
        Rows<T> list;
        const Outcome outcome = execute(
            sql,
            [&](const Row &row) {
                add(list, row);
                return true;
            },
            values...);
        if (!outcome) {
            list.clear();
            list.error = outcome.error;
        }
        return list;
    }

    // Reads the first row.
    template <class Make, class... Values>
    auto row(const QByteArray &sql, Make make, const Values &...values) {
        Found<std::decay_t<decltype(make(std::declval<Row>()))>> found;
        const Outcome outcome = execute(
            sql,
            [&](const Row &row) {
                found.emplace(make(row));
                return false;
            },
            values...);
        if (!outcome) {
            found.reset();
            found.error = outcome.error;
        }
        return found;
    }

    // Reads the first column of the first row.
    template <class T, class... Values>
    Found<T> value(const QByteArray &sql, const Values &...values) {
        return row(
            sql, [](const Row &row) { return row.value<T>(0); }, values...);
    }

    // Brings a table of an older file up to date. `type` is what follows the column's name in CREATE TABLE.
    void addColumnIfMissing(const QByteArray &table, const QByteArray &column, const QByteArray &type);

    // Runs `work` so that all of it is stored, or nothing: when it returns false, and when the file has failed one of
    // its statements, whatever it returns. Other threads wait meanwhile. Transactions nest. Never wait for
    // anybody's answer in here: whoever gives it may need the database.
    bool transaction(const std::function<bool()> &work);

    // The row id that the last insert of this thread's transaction was given.
    qint64 lastInsertId();

    // Hear that something that is stored has changed, after each commit. Whoever shows it reads it anew.
    Listeners changes;
    // How many rows have changed so far: as long as this stays the same, what was read is still true.
    qint64 changeCount();

    // Returns when all that has been stored is on the disk, for which a commit doesn't wait. Other threads go on
    // meanwhile.
    void flush() const;

    // Whether nothing is missing that had been here or was to come: no after `setWhole(false)`, and for a file that was
    // put back, as from a backup. That lacks what has happened since.
    bool isWhole();
    // Belongs into the transaction that makes it so. False when it can't be stored in the file. That something is
    // missing is known all the same, also after the next start.
    bool setWhole(bool isWhole);

    // How many statements have failed so far because of the file, not of the values that they were to store.
    qint64 faultCount() const { return faults; }
    // Hear of each of them.
    Listeners faultListeners;

    // Opens the file anew if another one has taken its place, or none. Where the library has called it corrupt or no
    // database, sets it aside under another name first. Nobody sees the new one before `makeTables` has run. False when
    // there was no need, or no way.
    bool renewIfLost(const std::function<void()> &makeTables);

private:
    using Bind = std::function<void(sqlite3_stmt *)>;
    using Visit = std::function<bool(const Row &)>; // false: enough

    template <class... Values>
    Outcome execute(const QByteArray &sql, const Visit &visit, const Values &...values) {
        // The library reads texts where they lie: they stay here until the statement has run.
        const std::tuple stored(storedForm(values)...);
        const auto bindAll = [&](sqlite3_stmt *statement) {
            int index = 0;
            std::apply([&](const auto &...value) { (bind(statement, ++index, value), ...); }, stored);
        };
        return step(sql, visit, std::cref(bindAll));
    }

    static qint64 storedForm(std::integral auto number) { return number; }
    static QByteArray storedForm(const QByteArray &text) { return text; }
    static QByteArray storedForm(const QString &text) { return text.toUtf8(); }
    static QByteArray storedForm(const QUuid &id) { return uuidText(id); }
    static std::nullopt_t storedForm(std::nullopt_t none) { return none; }
    template <class T>
    static auto storedForm(const std::optional<T> &value) {
        return value ? std::optional(storedForm(*value)) : std::nullopt;
    }

    static void bind(sqlite3_stmt *statement, int index, qint64 value);
    static void bind(sqlite3_stmt *statement, int index, const QByteArray &text);
    static void bind(sqlite3_stmt *statement, int index, std::nullopt_t);
    template <class T>
    static void bind(sqlite3_stmt *statement, int index, const std::optional<T> &value) {
        value ? bind(statement, index, *value) : bind(statement, index, std::nullopt);
    }

    void open();
    void close();
    qint32 markOfWhole() const;
    bool isReplaced() const;
    bool setAside();
    Outcome step(const QByteArray &sql, const Visit &visit, const Bind &bind);
    Outcome failure(Outcome::Step step);
    void noteFault();

    const QString path;
    const QString seal; // an empty file that is there until something is missing which can't be noted in the other one
    std::atomic<qint64> faults = 0;
    std::recursive_mutex mutex;
    sqlite3 *db = nullptr;
    bool isDamaged = false;
    qint32 birth = 0;                           // of the file, which nobody can give to a copy
    std::atomic<bool> isIncomplete = false;     // since `setWhole` has said so
    qint64 earlierChanges = 0;                  // in the files before this one
    int depth = 0;                              // of open transactions
    QHash<QByteArray, sqlite3_stmt *> prepared; // idle statements of the open transaction, to be used again in it
};

// The order in which to insert them: one without an id must not be given the id of one that comes after it.
template <class T>
QList<T> thoseWithAnIdFirst(QList<T> items, auto hasId) {
    std::stable_partition(items.begin(), items.end(), hasId);
    return items;
}
