#include "Persistence/DatabaseFlush.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

#include <QFile>

#include <sys/syscall.h>
#include <unistd.h>

namespace {

std::atomic<int> flushes = 0; // of a database's log

}

// Stands in for the system's.
extern "C" int fdatasync(int file) {
    flushes += QFile::symLinkTarget("/proc/self/fd/" + QString::number(file)).endsWith("-wal");
    return int(syscall(SYS_fdatasync, file));
}

TEST(DatabaseFlush, WhatIsStoredIsOnTheDiskWithinTwoSecondsAlsoWhileMoreIsStored) {
    const TestDatabase file;
    const CapturedLog log;
    TestClock clock;
    DBCentralManager db(file.path);
    const DatabaseFlush flush(clock, db);
    ASSERT_TRUE(db.run("CREATE TABLE Things (number INTEGER);"));
    clock.advance(10s);
    flushes = 0;
    for (int round = 0; round < 8; ++round) {
        db.run("INSERT INTO Things VALUES (1);");
        settle();
        EXPECT_GE(flushes, round / 4) << "no commit waits for it";
        clock.advance(500ms);
    }
    clock.advance(1min);
    EXPECT_GE(flushes, 2);
    EXPECT_LE(flushes, 4);
}
