#include "Platform/Files/Bundle.h"
#include "support/PrintTo.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <thread>

TEST(Bundle, IsThereAtEveryMomentOfAnExchangeAndAfterOneThatFails) {
    const TestFiles files{{"installed.app/version", "1.0\n"}, {"fresh.app/version", "2.0\n"}};
    const QString installed = files.path() + "/installed.app";
    std::atomic<bool> wasMissing = false;
    const std::jthread starter([&](std::stop_token stop) {
        while (!stop.stop_requested())
            wasMissing = wasMissing || Bundle::versionOf(installed).isEmpty();
    });
    for (int round = 0; round < 21; ++round)
        EXPECT_EQ(Bundle::exchange(files.path() + "/fresh.app", installed), "");
    EXPECT_NE(Bundle::exchange(files.path() + "/missing.app", installed), "");
    EXPECT_EQ(Bundle::versionOf(installed), "2.0");
    EXPECT_FALSE(wasMissing);
}
