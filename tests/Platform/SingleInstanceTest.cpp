/*
 * Several instances live in this one process, and the tests check which of them is first, what a
 * later one passes on, and what is said when neither holds.
 */
#include "Platform/Session/SingleInstance.h"

#include "support/FullDisk.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QElapsedTimer>

TEST(SingleInstance, ASecondStartReachesTheFirst) {
    QStringList heard;
    {
        SingleInstance first({});
        EXPECT_TRUE(first.isFirst());
        QObject::connect(&first, &SingleInstance::startedAgain,
                         [&](const QStringList &arguments) { heard = arguments; });
        EXPECT_FALSE(SingleInstance({"velmora:signed-in"}).isFirst());
        QElapsedTimer timer;
        timer.start();
        // The arguments arrive through the event loop, so it is turned by hand, for five seconds
        // at most.
        while (heard.isEmpty() && timer.elapsed() < 5000)
            QCoreApplication::processEvents();
    }
    EXPECT_EQ(heard, QStringList({"velmora:signed-in"}));
    // The block above has destroyed the first instance, so its place is free again.
    EXPECT_TRUE(SingleInstance({}).isFirst());
}

TEST(SingleInstance, AFullFolderIsNotTakenForAnotherStart) {
    const FullDisk disk(0);
    const SingleInstance instance({SingleInstance::takeOverArgument});
    EXPECT_FALSE(instance.isFirst());
    EXPECT_TRUE(instance.obstacle().contains("full"));
}
