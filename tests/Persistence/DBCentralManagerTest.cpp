#include "Persistence/DBCentralManager.h"
#include "support/CapturedLog.h"
#include "support/FullDisk.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

qint64 count(DBCentralManager &db, const QByteArray &where = "1") {
    return db.value<qint64>("SELECT COUNT(*) FROM Things WHERE " + where).value_or(-1);
}

} // namespace

TEST(DBCentralManager, KeepsAllOrNothingOfWhatTwoThreadsWriteAtOnce) {
    const TestDatabase file;
    {
        DBCentralManager db(file.path);
        ASSERT_TRUE(db.run("CREATE TABLE Things (writer TEXT, round INTEGER, part INTEGER);"));
        const auto write = [&](const char *writer, bool succeeds) {
            for (int round = 0; round < 200; ++round) {
                const bool stored = db.transaction([&] {
                    for (int part = 0; part < 5; ++part) {
                        if (!db.run("INSERT INTO Things VALUES (?, ?, ?);", QByteArray(writer), round, part))
                            return false;
                    }
                    return succeeds;
                });
                EXPECT_EQ(stored, succeeds);
            }
        };
        std::thread failing(write, "failing", false);
        write("storing", true);
        failing.join();
    }
    DBCentralManager reopened(file.path);
    EXPECT_EQ(count(reopened, "writer = 'storing'"), 1000);
    EXPECT_EQ(count(reopened, "writer = 'failing'"), 0);
}

TEST(DBCentralManager, UndoesAnInnerTransactionAlone) {
    const TestDatabase file;
    DBCentralManager db(file.path);
    ASSERT_TRUE(db.run("CREATE TABLE Things (number INTEGER);"));
    const auto insert = [&](int number) { return bool(db.run("INSERT INTO Things VALUES (?);", number)); };

    EXPECT_TRUE(db.transaction([&] {
        EXPECT_TRUE(insert(1));
        EXPECT_FALSE(db.transaction([&] { return insert(2) && false; }));
        EXPECT_TRUE(db.transaction([&] { return insert(3); }));
        return true;
    }));
    EXPECT_EQ(count(db, "number IN (1, 3)"), 2);
    EXPECT_EQ(count(db), 2);
}

TEST(DBCentralManager, StoresNothingMoreOnceTheLibraryHasEndedTheTransaction) {
    const TestDatabase file;
    DBCentralManager db(file.path);
    ASSERT_TRUE(db.run("CREATE TABLE Things (number INTEGER);"));
    ASSERT_TRUE(db.run("CREATE TRIGGER full BEFORE INSERT ON Things WHEN NEW.number = 2 "
                       "BEGIN SELECT RAISE(ROLLBACK, 'full'); END;"));
    EXPECT_FALSE(db.transaction([&] {
        for (int number = 1; number <= 3; ++number)
            db.transaction([&] { return bool(db.run("INSERT INTO Things VALUES (?);", number)); });
        return true;
    }));
    EXPECT_EQ(count(db), 0);
    EXPECT_TRUE(db.run("INSERT INTO Things VALUES (1);"));
}

TEST(DBCentralManager, StoresNothingOfWorkThatOverlookedAFaultOfTheFile) {
    const TestDatabase file;
    DBCentralManager db(file.path);
    ASSERT_TRUE(db.run("CREATE TABLE Things (number INTEGER UNIQUE);"));
    const auto storeDespite = [&](const char *failing) {
        return db.transaction([&] { return db.run("INSERT INTO Things VALUES (1);") && !db.run(failing); });
    };
    EXPECT_FALSE(storeDespite("DELETE FROM Lost;"));
    EXPECT_EQ(count(db), 0);
    EXPECT_TRUE(storeDespite("INSERT INTO Things VALUES (1);")); // a refused value is the work's own business
}

TEST(DBCentralManager, CountsTheRowsOfEachStatementAndWritesWhileAnotherProgramReads) {
    const TestDatabase file;
    DBCentralManager db(file.path), other(file.path);
    ASSERT_TRUE(db.run("CREATE TABLE Things (number INTEGER);"));
    other.transaction([&] {
        EXPECT_EQ(count(other), 0);
        EXPECT_EQ(db.run("INSERT INTO Things VALUES (1), (2), (3);").changedRows, 3);
        EXPECT_EQ(db.run("CREATE TABLE More (number INTEGER);").changedRows, 0);
        EXPECT_EQ(db.run("DELETE FROM Things WHERE number > 1;").changedRows, 2);
        return true;
    });
    EXPECT_EQ(count(other), 1);
}

TEST(DBCentralManager, AddsAColumnThatAnOlderFileLacksAndKeepsItsRows) {
    const TestDatabase file;
    DBCentralManager db(file.path);
    ASSERT_TRUE(db.run("CREATE TABLE Things (number INTEGER);"));
    ASSERT_TRUE(db.run("INSERT INTO Things VALUES (1);"));

    CapturedLog log;
    db.addColumnIfMissing("Things", "pinned", "INTEGER DEFAULT 0");
    db.addColumnIfMissing("Things", "pinned", "INTEGER DEFAULT 0");
    db.addColumnIfMissing("Elsewhere", "pinned", "INTEGER DEFAULT 0");
    EXPECT_EQ(count(db, "number = 1 AND pinned = 0"), 1);
    EXPECT_EQ(log.take(), QList<QByteArray>({"✅ Things: pinned column added.",
                                             "❌ Add pinned column failed: no such table: Elsewhere"}));
}

TEST(DBCentralManager, TellsAFailedReadFromAnEmptyOne) {
    const TestDatabase file;
    DBCentralManager db(file.path);
    ASSERT_TRUE(db.run("CREATE TABLE Things (number INTEGER);"));
    const auto number = [](const Row &row) { return row.integer(0); };
    EXPECT_FALSE(db.rows("SELECT number FROM Things;", number).failed());
    EXPECT_TRUE(db.rows("SELECT number FROM Nothing;", number).failed());
    EXPECT_FALSE(db.row("SELECT number FROM Things;", number).failed());
    EXPECT_TRUE(db.row("SELECT number FROM Nothing;", number).failed());
}

TEST(DBCentralManager, AFileThatWasPutBackIsNotWholeUntilItHasGotTheRest) {
    const TestDatabase file;
    const auto isWhole = [](const QString &path) { return DBCentralManager(path).isWhole(); };
    EXPECT_TRUE(isWhole(file.path));
    EXPECT_TRUE(isWhole(file.path)) << "started again";

    const QString copy = file.folder.filePath("copy");
    ASSERT_TRUE(QFile::copy(file.path, copy));
    EXPECT_FALSE(isWhole(copy));
    EXPECT_TRUE(DBCentralManager(copy).setWhole(true));
    EXPECT_TRUE(isWhole(copy));

    // Some write into the file that is there, and then give it its old time.
    QFile old(file.path);
    ASSERT_TRUE(old.open(QFile::ReadWrite) &&
                old.setFileTime(QDateTime::currentDateTime().addDays(-1), QFile::FileModificationTime));
    EXPECT_FALSE(isWhole(file.path));
    EXPECT_FALSE(isWhole(file.path));

    ASSERT_TRUE(old.setFileTime(QDateTime::currentDateTime().addDays(-1), QFile::FileModificationTime));
    DBCentralManager crashing(file.path);
    EXPECT_TRUE(crashing.setWhole(true));
    EXPECT_TRUE(isWhole(file.path)) << "it has got the rest, though it was never closed";
}

TEST(DBCentralManager, ThatSomethingIsMissingIsKnownAfterTheNextStartAlsoIfTheDiskWasFull) {
    const TestDatabase file;
    const auto isWhole = [&] { return DBCentralManager(file.path).isWhole(); };
    {
        DBCentralManager db(file.path);
        const FullDisk disk(0);
        EXPECT_FALSE(db.setWhole(false));
    }
    EXPECT_FALSE(isWhole());
    EXPECT_FALSE(isWhole());
    EXPECT_TRUE(DBCentralManager(file.path).setWhole(true));
    EXPECT_TRUE(isWhole());
}

TEST(DBCentralManager, FailsQuietlyWithoutAFile) {
    const TestDatabase file;
    CapturedLog log;
    DBCentralManager db(file.folder.path()); // a folder can't be opened as a file
    EXPECT_TRUE(log.take().constFirst().startsWith("❌ SQLite error: "));
    EXPECT_EQ(db.run("CREATE TABLE Things (number INTEGER);").step, Outcome::NotPrepared);
    EXPECT_FALSE(db.transaction([] { return true; }));
    EXPECT_EQ(db.changeCount(), 0);
}
