#include "Platform/Files/Bundle.h"
#include "support/PrintTo.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <sys/syscall.h>
#include <thread>
#include <unistd.h>

namespace {

bool canExchange = true; // whether the file system can do that in one step

}

// In place of the C library's.
extern "C" int renameat2(int fromFolder, const char *from, int toFolder, const char *to, unsigned flags) noexcept {
    if (canExchange)
        return int(syscall(SYS_renameat2, fromFolder, from, toFolder, to, flags));
    errno = EINVAL;
    return -1;
}

class BundleTest : public testing::TestWithParam<bool> {
protected:
    BundleTest() { canExchange = GetParam(); }
    ~BundleTest() { canExchange = true; }

    const TestFiles files{{"installed.app/version", "1.0\n"}, {"fresh.app/version", "2.0\n"}};
    const QString installed = files.path() + "/installed.app", fresh = files.path() + "/fresh.app";
};

INSTANTIATE_TEST_SUITE_P(FileSystemCanExchange, BundleTest, testing::Bool());

TEST_P(BundleTest, ANewVersionAndTheFormerOneChangePlacesAndBack) {
    std::atomic<bool> wasMissing = false;
    const std::jthread starter([&](std::stop_token stop) {
        while (!stop.stop_requested())
            wasMissing = wasMissing || Bundle::versionOf(installed).isEmpty();
    });
    for (int round = 0; round < 10; ++round) {
        EXPECT_EQ(Bundle::install(fresh, installed), "");
        EXPECT_EQ(Bundle::versionOf(installed), "2.0");
        EXPECT_TRUE(Bundle::restoreFormer(installed));
        EXPECT_EQ(Bundle::versionOf(installed), "1.0");
        QFile::remove(fresh + "/former");
    }
    EXPECT_NE(Bundle::install(files.path() + "/missing.app", installed), "");
    EXPECT_EQ(Bundle::versionOf(installed), "1.0");
    EXPECT_FALSE(wasMissing && canExchange);
}
