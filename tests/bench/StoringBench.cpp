/*
 * Compares storing one sync through the program's own tables with writing the same rows through
 * bare SQLite calls. A first store fills one database; BareTables reads every row back from it
 * into memory and then writes those rows into a second database with the same tables. Both sides
 * thus write the same content, and what differs is the cost of the layers above SQLite. The first
 * store therefore has to succeed before BareTables is made.
 */
#include "Base/SystemClock.h"
#include "bench/Compare.h"
#include "Persistence/Tables.h"

#include <QTemporaryDir>

#include <sqlite3.h>

namespace {

constexpr qint64 userIds[] = {1, 2, 3};

// A list of settings, one record for each user, of whatever kind is asked for.
struct OfEachUser {
    // The type that the receiver expects chooses T, so one OfEachUser() fits any replaceAll whose
    // record has a userId. The other fields keep their defaults.
    template <class T>
    operator QList<T>() const {
        QList<T> list;
        for (const qint64 userId : userIds)
            list.emplaceBack().userId = userId;
        return list;
    }
};

// What a device with 3 users, 300 applications and 1,000 shortcuts sends in one sync, settings apart.
struct Sync {
    QList<UserModel> users;
    QList<ApplicationDBModel> applications = OfEachUser();
    QList<SystemAppData> systemApps = OfEachUser();
    QList<PersonalizeDataModel> homeScreens = OfEachUser();
    QList<ShortcutData> macros;
    QList<UserAppMacroModel> attachments;
    QList<RapidTask> tasks;

    Sync() {
        for (const qint64 userId : userIds)
            users +=
                UserModel{userId, "User " + QString::number(userId), userId == 1, {{"mac", "Desk", "usb", "D1", "V"}}};
        for (ApplicationDBModel &user : applications) {
            for (qint64 id = 1; id <= 100; ++id) {
                ApplicationDB &application = user.applications.emplaceBack();
                application = {.isAvailable = true, .applicationId = id};
                // The first 34 applications get four shortcuts and the other 66 get three: 136 +
                // 198 = 334 for a user, 1,002 for the three of them.
                for (qint64 shortcut = 1; shortcut <= (id <= 34 ? 4 : 3); ++shortcut)
                    application.shortCuts += ShortcutType{shortcut, "shortcut"};
            }
        }
        for (SystemAppData &user : systemApps) {
            // The ids 13 to 100 make 88 records for a user, 264 in all.
            for (qint64 id = 13; id <= 100; ++id)
                user.systemAppDetails +=
                    ApplicationData{id, "An application", "1-appIcon-13.png", "An application", {}};
        }
        for (PersonalizeDataModel &user : homeScreens) {
            for (qint64 cell = 1; cell <= 16; ++cell)
                user.layouts += PersonalizeLayoutModel{{}, {}, {cell}, "appWidget", "1x1", "Safari", {{{}, {}, 1, 2}}};
        }
        for (qint64 id = 1; id <= 30; ++id) {
            macros += ShortcutData{id, "COPY", "macros", "tools_action", "tools_action.jpg", "CTRL + C", "55+8"};
            attachments += UserAppMacroModel{id, id, "macros", id, 1};
            tasks += RapidTask{{id, 1, "A task", 1},
                               {{.action = {.ActionType = "macrosSection", .ActionShortcut = "55+8"}}}};
        }
    }
};

// The chain stops at the first list that cannot be stored and returns false. Its order is that of
// the messages below, which lets both sides do the same work in the same sequence.
bool store(Tables &tables, const Sync &sync) {
    return tables.users.replaceAll(sync.users) && tables.applications.upsertAll(sync.applications) &&
           tables.systemApps.replaceAll(sync.systemApps) && tables.personalize.replaceAll(sync.homeScreens) &&
           tables.macros.replaceAllMacros(sync.macros) && tables.macros.replaceAllUserAppMacros(sync.attachments) &&
           tables.rapidTasks.replaceAll(sync.tasks) && tables.navigations.trackpad.replaceAll(OfEachUser()) &&
           tables.navigations.navigationBar.replaceAll(OfEachUser()) &&
           tables.navigations.cornerSwipe.replaceAll(OfEachUser()) &&
           tables.navigations.hyperKey.replaceAll(OfEachUser()) &&
           tables.navigations.gyroscope.replaceAll(OfEachUser()) && tables.deviceSettings.replaceAll(OfEachUser()) &&
           tables.dpi.replaceAll(OfEachUser()) && tables.mouseClick.replaceAll(OfEachUser()) &&
           tables.touchBlocker.replaceAll(OfEachUser()) && tables.keyboard.replaceAll(OfEachUser()) &&
           tables.mic.replaceAll(OfEachUser());
}

// The tables that each message fills: they share a transaction.
const QList<QByteArrayList> messages = {{"Users"},
                                        {"Applications", "Shortcuts"},
                                        {"SystemAppData"},
                                        {"PersonalizeMeta", "Layouts", "AppShortcuts"},
                                        {"Macros"},
                                        {"UserAppMacros"},
                                        {"categories", "actions"},
                                        {"TrackpadSettings"},
                                        {"NavigationBarSettings"},
                                        {"CornerSwipeSettings"},
                                        {"HyperKeySettings"},
                                        {"GyroscopeSettings"},
                                        {"DeviceSettings"},
                                        {"DpiSettings"},
                                        {"MouseClick"},
                                        {"TouchBlocker"},
                                        {"KeyboardSettings"},
                                        {"MicSettings"}};

// The rows of these tables, and the bare calls that write them.
class BareTables {
public:
    // One handle serves both files in turn. The rows are read completely before the first file is
    // closed, so store() later touches nothing but the second. That file must already have the
    // tables, since only rows are written here.
    BareTables(const QString &from, const QString &to) {
        sqlite3_open(from.toUtf8().constData(), &db);
        for (const QByteArrayList &message : messages) {
            for (const QByteArray &table : message)
                read(table);
        }
        sqlite3_close(db);
        sqlite3_open(to.toUtf8().constData(), &db);
    }
    ~BareTables() { sqlite3_close(db); }

    // One transaction for each message, as 18 separate messages would cause. Without BEGIN, SQLite
    // would commit after every single statement, and the comparison would measure that instead.
    void store() {
        for (const QByteArrayList &message : messages) {
            run("BEGIN;");
            for (const QByteArray &table : message)
                write(table);
            run("COMMIT;");
        }
    }

private:
    using Value = std::variant<std::monostate, qint64, QByteArray>;

    void run(const QByteArray &sql) { sqlite3_exec(db, sql.constData(), nullptr, nullptr, nullptr); }

    // The caller has to finalize the statement. SQL that does not compile, for example because a
    // table is missing, ends the bench at once, as its figures would mean nothing.
    sqlite3_stmt *prepare(const QByteArray &sql) {
        sqlite3_stmt *statement = nullptr;
        if (sqlite3_prepare_v2(db, sql.constData(), -1, &statement, nullptr) != SQLITE_OK)
            std::abort();
        return statement;
    }

    // The star yields the columns in the order of their declaration, which is also the order that
    // the INSERT without column names in write() relies on.
    void read(const QByteArray &table) {
        sqlite3_stmt *statement = prepare("SELECT * FROM " + table + ";");
        while (sqlite3_step(statement) == SQLITE_ROW) {
            QList<Value> &row = rows[table].emplaceBack();
            for (int column = 0; column < sqlite3_column_count(statement); ++column) {
                const int type = sqlite3_column_type(statement, column);
                // The type is asked for each value and not for each column, because SQLite lets
                // them differ from row to row. The text belongs to the statement and lasts until
                // its next step, hence the copy into a QByteArray.
                if (type == SQLITE_INTEGER)
                    row += Value(qint64(sqlite3_column_int64(statement, column)));
                else if (type == SQLITE_NULL)
                    row += Value();
                else
                    row += Value(QByteArray(reinterpret_cast<const char *>(sqlite3_column_text(statement, column))));
            }
        }
        sqlite3_finalize(statement);
    }

    void write(const QByteArray &table) {
        const QList<QList<Value>> &list = rows[table];
        // A table without rows would leave list[0] below without an element, and would mean that
        // the sync does not fill everything that is to be compared.
        if (list.isEmpty())
            std::abort();
        run("DELETE FROM " + table + ";");
        // One placeholder for each column: a row of three values gives "(?" and ",?,?" and ")",
        // thus (?,?,?).
        sqlite3_stmt *statement =
            prepare("INSERT INTO " + table + " VALUES (?" + QByteArray(",?").repeated(list[0].size() - 1) + ");");
        // The statement is prepared once and run again for each row. SQLite counts its parameters
        // from 1, the row its columns from 0.
        for (const QList<Value> &row : list) {
            for (int column = 0; column < row.size(); ++column) {
                if (const auto number = std::get_if<qint64>(&row[column]))
                    sqlite3_bind_int64(statement, column + 1, *number);
                else if (const auto text = std::get_if<QByteArray>(&row[column]))
                    sqlite3_bind_text(statement, column + 1, text->constData(), int(text->size()), SQLITE_STATIC);
                else
                    sqlite3_bind_null(statement, column + 1);
            }
            if (sqlite3_step(statement) != SQLITE_DONE)
                std::abort();
            // A statement must be reset before it can be bound and run again. The old bindings
            // survive that, so a null is bound expressly above and cannot inherit the value of the
            // row before.
            sqlite3_reset(statement);
        }
        sqlite3_finalize(statement);
    }

    sqlite3 *db = nullptr;
    QHash<QByteArray, QList<QList<Value>>> rows;
};

} // namespace

static void storeASync(benchmark::State &state) {
    // The log's lines go nowhere during the bench, so that writing them is not measured.
    Log::setSink([](const QByteArray &) {});
    const QTemporaryDir folder("/dev/shm/bench-XXXXXX"); // in memory: a disk would hide what we add
    const QString ourPath = folder.filePath("ours.db"), barePath = folder.filePath("bare.db");
    SystemClock clock;
    DBCentralManager ourDb(ourPath), bareDb(barePath);
    // The second set of tables never stores anything here: its database gets its rows from
    // bareTables, and it is there to be reset along with the first.
    Tables ours(ourDb, clock), bare(bareDb, clock);

    const Sync sync;
    if (!store(ours, sync))
        std::abort();
    // Only possible after the first store, because the rows are read from our database.
    BareTables bareTables(ourPath, barePath);
    compare(
        state, 1.3, 1, [&] { store(ours, sync); }, [&] { bareTables.store(); },
        [&] {
            ours.reset();
            bare.reset();
        });
    Log::setSink({});
}
BENCHMARK(storeASync)->UseManualTime()->Iterations(30);
