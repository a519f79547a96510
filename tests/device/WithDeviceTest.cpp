#include "Base/Files.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

#include <csignal>

namespace {

struct Outcome {
    int status;
    QByteArray lines, console;
};

// Runs with-device over the client in device-client.cpp.
Outcome run(const QStringList &options, const QByteArray &script, const QString &program = "device-client") {
    QProcess process;
    const QString folder = QCoreApplication::applicationDirPath();
    process.start(folder + "/with-device", options + QStringList{"--", folder + "/" + program});
    process.write(script);
    process.closeWriteChannel();
    process.waitForFinished();
    return {process.exitCode(), process.readAllStandardOutput(), process.readAllStandardError()};
}

} // namespace

TEST(WithDevice, PlaysAScript) {
    const Outcome outcome = run({}, ":expect ConnectedData\n"
                                    "Echo one\nEcho two\n:expect two\n:expect one 5\n"
                                    ":unplug\n:plug\n:expect ConnectedData\n"
                                    ":quit\n:expect HostClosingData");
    EXPECT_EQ(outcome.status, 0) << outcome.console.constData();
    const QByteArray greeting = "MAC_APP_STARTED\nAOA_HANDSHAKE_FROM_MAC:Ready\n{\"dataType\":\"ConnectedData\"}\n";
    EXPECT_EQ(outcome.lines,
              greeting + "one\ntwo\n" + greeting + "{\"dataType\":\"HostClosingData\",\"hostClosing\":true}\n");
}

TEST(WithDevice, FailsWhenSomethingInTheScriptDoes) {
    struct Case {
        QByteArray script, complaint;
        QString program = "device-client";
    };
    for (const Case &each : {Case{":expect ConnectedData\n:expect ConnectedData 0.1\n", "no line held ConnectedData"},
                             Case{":jump\n", "unknown command :jump"}, Case{":bytes nowhere\n", "can't read nowhere"},
                             Case{":expect anything\n", "no line held anything", "no such program"},
                             Case{":sleep 20\n", "the program ended with status 127", "no such program"}}) {
        const Outcome outcome = run({}, each.script, each.program);
        EXPECT_EQ(outcome.status, 1);
        EXPECT_TRUE(outcome.console.contains(each.complaint)) << outcome.console.constData();
    }
}

TEST(WithDevice, AnswersNothingByItselfWhenManual) {
    const Outcome outcome =
        run({"--manual"}, ":expect MAC_APP_STARTED\nAOA_HANDSHAKE_FROM_ANDROID:Ready\n:expect AOA\n");
    EXPECT_EQ(outcome.status, 0);
    EXPECT_FALSE(outcome.console.contains("DeviceIdentity"));
}

TEST(WithDevice, KeepsWhatTheDeviceHoldsInAFile) {
    const QTemporaryDir folder;
    const QStringList options = {"--id", "D7", "--state", folder.filePath("state")};
    const QByteArray users = R"({"dataType":"UserData","users":[{"id":1}]})";
    const Outcome first = run(options, ":expect ConnectedData\nEcho " + users + "\n:expect UserData\n");
    EXPECT_TRUE(first.console.contains(R"("dataAvailable":false)"));
    EXPECT_TRUE(first.console.contains(R"("deviceId":"D7")"));
    const Outcome second = run(options, ":expect ConnectedData\nEcho end\n:expect end\n");
    EXPECT_TRUE(second.console.contains(users));
}

TEST(WithDevice, KeepsItAtOnceAndEndsWellWhenItsTerminalIsClosed) {
    const QTemporaryDir folder;
    const QString bin = QCoreApplication::applicationDirPath(), state = folder.filePath("state");
    QProcess process;
    process.start(bin + "/with-device", {"--state", state, "--", bin + "/device-client"});
    process.write(":expect ConnectedData\nEcho {\"dataType\":\"UserData\"}\n");
    EXPECT_TRUE(waitUntil([&] { return contentOf(state) == "{\"dataType\":\"UserData\"}\n"; }));
    kill(pid_t(process.processId()), SIGHUP);
    process.waitForFinished();
    EXPECT_EQ(process.exitStatus(), QProcess::NormalExit);
}
