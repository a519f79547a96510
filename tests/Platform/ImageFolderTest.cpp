/*
 * Has two threads store different pictures under one name and checks that what is then read is one
 * of them, whole.
 */
#include "Platform/Files/ImageFolder.h"
#include "Base/Files.h"

#include <gtest/gtest.h>

TEST(ImageFolder, StoresAPictureWholeWhoeverElseStoresOneOfThatName) {
    const QByteArray mine(300'000, 'm'), other(200'000, 'o');
    std::jthread others([&](const std::stop_token &stop) {
        while (!stop.stop_requested())
            saveImageToSoftwareFolder(other, "same.png");
    });
    for (int time = 0; time < 300; ++time) {
        const auto path = saveImageToSoftwareFolder(mine, "same.png");
        ASSERT_TRUE(path);
        const QByteArray stored = contentOf(*path);
        // Either picture may have won, but it must have all its 300,000 or 200,000 bytes.
        ASSERT_TRUE(stored == mine || stored == other) << stored.size();
    }
}
