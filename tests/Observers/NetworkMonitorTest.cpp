#include "Observers/NetworkMonitor.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QProcess>

#include <fcntl.h>
#include <sched.h>
#include <unistd.h>

namespace {

// A network of the test's own, without any way out, for as long as this lives. Only root may make one.
class OwnNetwork {
public:
    ~OwnNetwork() {
        setns(usual, CLONE_NEWNET);
        close(usual);
    }

    const int usual = open("/proc/self/ns/net", O_RDONLY | O_CLOEXEC);
    const bool isMade = unshare(CLONE_NEWNET) == 0;
};

} // namespace

TEST(NetworkMonitor, FollowsTheWayOut) {
    const OwnNetwork network;
    if (!network.isMade)
        GTEST_SKIP();
    const auto ip = [](const QString &arguments) { return QProcess::execute("ip", arguments.split(' ')); };
    CapturedLog log;
    const auto reachability = Reachability::create();
    const NetworkMonitor monitor(*reachability);
    EXPECT_FALSE(monitor.canReach(QUrl("https://velmora.example/")));
    EXPECT_TRUE(monitor.canReach(QUrl("http://127.0.0.1:8000/")));
    ASSERT_EQ(ip("link set lo up") + ip("addr add 10.0.0.1/24 dev lo") + ip("route add default via 10.0.0.2"), 0);
    EXPECT_TRUE(waitUntil([&] { return monitor.isConnected.value(); }));
    ip("route del default");
    EXPECT_TRUE(waitUntil([&] { return !monitor.isConnected.value(); }));
    EXPECT_EQ(log.take(), QList<QByteArray>({"🌐 Internet Status: Disconnected", "🌐 Internet Status: Connected",
                                             "🌐 Internet Status: Disconnected"}));
}
