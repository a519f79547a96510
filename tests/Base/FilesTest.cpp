/*
 * Saves over a file when there isn't room for the new content, and checks the error text, the old
 * content and that no second file is listed beside it.
 */
#include "Base/Files.h"
#include "support/FullDisk.h"
#include "support/PrintTo.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

TEST(Files, OnAFullDiskTheOldOneStaysAndTheFailureIsTold) {
    const TestFiles files{{"file", "old"}};
    const QString file = files.path() + "/file";
    for (const qsizetype size : {1, 5000, 500'000}) {
        const QByteArray content(size, 'n');
        {
            // The limits are 0, 2,500 and 250,000 bytes, and end with this block.
            const FullDisk disk(size / 2);
            EXPECT_EQ(saveFile(file, content), "File too large") << size;
        }
        EXPECT_EQ(contentOf(file), "old") << size;
        EXPECT_EQ(QDir(files.path()).entryList(QDir::Files), QStringList("file")) << size;
    }
    EXPECT_EQ(saveFile(file, "new"), "");
    EXPECT_EQ(contentOf(file), "new");
}
