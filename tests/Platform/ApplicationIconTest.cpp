#include "Platform/Programs/ApplicationIcon.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include <thread>

TEST(ApplicationIcon, IsThereForEveryApplicationAndThread) {
    const QTemporaryDir folder;
    const QString file = folder.filePath("red.png");
    QImage red(64, 64, QImage::Format_RGB32);
    red.fill(Qt::red);
    red.save(file);

    QImage fromFile, unknown;
    std::thread([&] {
        fromFile = applicationIcon(file, 32);
        unknown = applicationIcon("no-such-icon", 32);
    }).join();
    EXPECT_EQ(fromFile.size(), QSize(32, 32));
    EXPECT_EQ(fromFile.pixelColor(16, 16), QColor(Qt::red));
    EXPECT_EQ(unknown.size(), QSize(32, 32));
}
