#include "Persistence/DatabaseWatch.h"
#include "Base/MainQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

#include <QFile>

namespace {

// The database of one run of the program.
struct Started {
    explicit Started(const QString &path) : db(path) {
        QObject::connect(&watch, &DatabaseWatch::renewed, [this] { heard += "renewed"; });
        QObject::connect(&watch, &DatabaseWatch::failing, [this] { heard += "failing"; });
    }

    CapturedLog log;
    TestClock clock;
    MainQueue main;
    DBCentralManager db;
    Tables tables{db, clock};
    DatabaseWatch watch{tables, main};
    QStringList heard;
};

QByteArray schemaOf(DBCentralManager &db) {
    return db.rows("SELECT sql FROM sqlite_master ORDER BY name;", [](const Row &row) { return row.bytes(0); }).join();
}

} // namespace

TEST(DatabaseWatch, SetsADamagedFileAsideAndMakesAWholeOne) {
    const TestDatabase file;
    for (const auto &[where, aside] : {std::pair("0", ".damaged"), {"(rootpage - 1) * 4096", ".damaged-2"}}) {
        QByteArray schema;
        qint64 offset = 0;
        {
            Started before(file.path);
            schema = schemaOf(before.db);
            offset =
                *before.db.value<qint64>(QByteArray("SELECT ") + where + " FROM sqlite_master WHERE name = 'Users';");
        }
        QFile bytes(file.path);
        ASSERT_TRUE(bytes.open(QFile::ReadWrite) && bytes.seek(offset) && bytes.write(QByteArray(100, 'x')) > 0);
        bytes.close();

        Started now(file.path);
        EXPECT_TRUE(now.tables.users.getAllUsers().failed());
        settle();
        EXPECT_EQ(now.heard, QStringList({"renewed"}));
        EXPECT_TRUE(QFile::exists(file.path + aside));
        EXPECT_EQ(schemaOf(now.db), schema);
        EXPECT_TRUE(now.tables.users.insertUser({.name = "Alice"}));
    }
}

TEST(DatabaseWatch, SaysOnceForEachThingThatThePersonDoesThatNothingCanBeStored) {
    const TestDatabase file;
    Started now(file.path);
    now.db.run("PRAGMA query_only = 1;");
    for (const char *name : {"Alice", "Bob", "Carol", "Dan"}) {
        if (name == QString("Carol"))
            now.watch.personActs();
        EXPECT_FALSE(now.tables.users.insertUser({.name = name}));
        settle();
    }
    EXPECT_EQ(now.heard, QStringList({"failing", "failing"}));
}

TEST(DatabaseWatch, GoesOnWithTheFileThatSomebodyHasPutInItsPlace) {
    const TestDatabase file;
    const QString backup = file.path + "-backup";
    Started now(file.path);
    ASSERT_TRUE(now.tables.users.insertUser({.name = "Alice"}));
    ASSERT_TRUE(now.db.run("VACUUM INTO ?;", backup));
    ASSERT_TRUE(now.tables.users.insertUser({.name = "Bob"}));
    for (const QStringList &known : {QStringList{"Alice"}, {}}) { // it comes back, and then goes for good
        const qint64 changes = now.db.changeCount();
        QFile::remove(file.path);
        QFile::rename(backup, file.path);
        EXPECT_FALSE(now.tables.users.insertUser({.name = "Carol"}));
        settle();
        QStringList names;
        for (const UserModel &user : now.tables.users.getAllUsers())
            names += user.name;
        EXPECT_EQ(names, known);
        EXPECT_GT(now.db.changeCount(), changes);
        EXPECT_TRUE(now.tables.users.insertUser({.name = "Dan"}));
    }
    EXPECT_EQ(now.heard, QStringList({"renewed", "renewed"}));
}

TEST(DatabaseWatch, LeavesAFileWholeThatIsMovedAway) {
    const TestDatabase file;
    const QString moved = file.path + "-moved";
    Started now(file.path);
    ASSERT_TRUE(now.tables.users.insertUser({.name = "Alice"}));
    QFile::rename(file.path, moved);
    EXPECT_FALSE(now.tables.users.insertUser({.name = "Bob"}));
    settle();
    EXPECT_EQ(now.tables.users.getAllUsers().size(), 0);
    DBCentralManager former(moved);
    EXPECT_EQ(UserDBManager(former).getAllUsers().size(), 1);
}
