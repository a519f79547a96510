#include "Platform/Programs/Tool.h"
#include "support/PrintTo.h"
#include "support/TestClock.h"
#include "support/TestUpdates.h"

#include <gmock/gmock.h>

#include <future>
#include <sys/stat.h>

using namespace TestUpdates;
using testing::ElementsAre;

class ToolTest : public testing::Test {
protected:
    struct Run {
        Tool::Result result;
        QStringList lines;
    };
    std::future<Run> run(std::stop_token stop = {}) const {
        return std::async([=, this] {
            Run run;
            const auto hear = [&](const QString &line) {
                run.lines += line;
                ++heard;
            };
            run.result = tool.run({"a b"}, hear, stop);
            return run;
        });
    }
    void installTool(const QByteArray &script) { installScript(tool.program, script); }

    const TestFiles files{{"folder/x", "x"}};
    const Tool tool{files.path() + "/tool", files.path() + "/folder"};
    mutable std::atomic<int> heard = 0; // lines, by all runs
};

TEST_F(ToolTest, GivesItsLinesWholeAndItsStatus) {
    installTool(R"(printf 'to '; printf '%s\r50 %%\n\n' "$1"; echo error >&2; printf end; exit 3)");
    const Run run = this->run().get();
    EXPECT_THAT(run.lines, ElementsAre("to a b", "50 %", "error", "end"));
    EXPECT_EQ(run.result.exitCode, 3);
    EXPECT_FALSE(tool.isAtWork());
}

TEST_F(ToolTest, BeginsWhileSomebodyAsksWhetherItIsAtWork) {
    installTool("true");
    const std::jthread asking([this](const std::stop_token &stop) {
        while (!stop.stop_requested())
            tool.isAtWork();
    });
    for (int time = 0; time < 50; ++time)
        EXPECT_EQ(run().get().result.exitCode, 0);
}

TEST_F(ToolTest, OneThatIsAtWorkAlreadyIsHeardOutAndNoOtherIsBegun) {
    installTool("echo begun >>begun; echo 1; until [ -e go-on ]; do sleep 0.01; done; echo 2");
    auto first = run();
    ASSERT_TRUE(waitUntil([&] { return heard == 1; }));
    auto second = run();
    ASSERT_TRUE(waitUntil([&] { return heard == 2; }));
    files.write("folder/go-on", "");
    EXPECT_THAT(first.get().lines, ElementsAre("1", "2"));
    EXPECT_THAT(second.get().lines, ElementsAre("1", "2"));
    EXPECT_EQ(contentOf(files.path() + "/folder/begun"), "begun\n");
}

TEST_F(ToolTest, EndsWithAllThatItHasStartedWhenItIsStoppedEvenByWhoHasOnlyJoinedIt) {
    installTool("sleep 1000 & echo 1; wait");
    auto first = run();
    ASSERT_TRUE(waitUntil([&] { return tool.isAtWork(); }));
    std::stop_source stopping;
    auto second = run(stopping.get_token());
    stopping.request_stop();
    second.get();
    EXPECT_EQ(first.get().result.exitCode, -1);
}

TEST_F(ToolTest, OneThatTalksALotGoesOnAndOnlyTheEndOfItIsKept) {
    installTool("yes $(seq 1000) | head -c 200000000; echo; echo end; exit 3");
    const Run run = this->run().get();
    EXPECT_EQ(run.result.exitCode, 3);
    EXPECT_EQ(run.lines.constLast(), "end");
    struct stat output;
    ASSERT_EQ(::stat(qPrintable(files.path() + "/folder/output"), &output), 0);
    EXPECT_LT(output.st_blocks * 512, 50'000'000);
}
