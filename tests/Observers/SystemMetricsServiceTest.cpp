#include "Observers/SystemMetricsService.h"
#include "ObserverTest.h"
#include "support/TestFiles.h"

class SystemMetricsServiceTest : public ObserverTest {
protected:
    // A computer of two GiB, whose processors have been busy for `busy` of `total` ticks.
    void set(int busy, int total, int usedPermille, int received = 0, int sent = 0) {
        const auto number = [](int value) { return QByteArray::number(value); };
        files.write("proc/stat", "cpu " + number(busy) + " 0 0 " + number(total - busy) + " 0\ncpu0 0\n");
        files.write("proc/meminfo",
                    "MemTotal: 2097152 kB\nMemAvailable: " + number((1000 - usedPermille) * 2097152 / 1000) + " kB\n");
        files.write("proc/net/dev", "eth0: " + number(received) + " 0 0 0 0 0 0 0 " + number(sent) + " 0\n");
    }

    const TestFiles files = {{"proc/net/route", "eth0\t0\n"}};
    const HostFigures figures{files.path()};
    SystemMetricsService service{hub, clock, figures};
};

TEST_F(SystemMetricsServiceTest, MeasuresTheLastSecond) {
    set(1000, 9000, 100, 5000, 7000);
    service.start();
    settle();
    clock.advance(999ms);
    EXPECT_TRUE(take().isEmpty());
    set(1123, 10000, 250, 5000 + 12345, 7000 + 250);
    clock.advance(1ms);

    const QList<QByteArray> sent = take();
    ASSERT_EQ(sent.size(), 1);
    EXPECT_TRUE(sent[0].startsWith(
        R"({"method":"update","dataType":"systemMetrics","systemMetricsData":{"cpu":{"usagePercent":12.3,)"
        R"("coreCount":1,"frequencyMHz":0,"maxFrequencyMHz":0,"temperatureCelsius":0,)"
        R"("processorName":"Unknown CPU"},"memory":{"usagePercent":25,"usedMB":512,)"
        R"("availableMB":1536,"totalMB":2048},"gpu":{"gpuName":"Unknown GPU","usagePercent":0,)"
        R"("temperatureCelsius":0,"vramUsedMB":0,"vramTotalMB":0,"vramUsagePercent":0},)"
        R"("network":{"uploadSpeedKbps":2,"downloadSpeedKbps":98.8,"adapterName":"eth0",)"
        R"("isConnected":true},"storage":{"drives":[],"readSpeedMBps":0,"writeSpeedMBps":0},)"))
        << sent[0].constData();
    EXPECT_TRUE(sent[0].contains(R"("timestamp":"09:26:54 AM")")) << sent[0].constData();
}

TEST_F(SystemMetricsServiceTest, ReportsOnlyAChangeSinceTheLastReport) {
    const struct {
        int busy, used, received, sent; // in the second before the sample; memory in permille
        bool reported;
    } seconds[] = {
        {100, 500, 0, 0, true},     // the first always
        {110, 500, 0, 0, false},    // 1.0 points are not enough
        {111, 500, 0, 0, true},     // 1.1 are
        {111, 505, 0, 0, false},    // memory: 0.5 are not enough
        {111, 506, 0, 0, true},     // 0.6 are
        {111, 510, 0, 0, false},    // drifts add up
        {111, 514, 0, 0, true},     //
        {111, 514, 1250, 0, false}, // 10.0 kilobits are not enough
        {111, 514, 1263, 0, true},  // 10.1 are
        {111, 514, 1263, 1263, true}, {111, 514, 0, 1263, true}, {111, 514, 0, 1263, false},
    };
    int busy = 0, total = 0, received = 0, sent = 0;
    set(busy, total, 500);
    service.start();
    settle();
    for (const auto &second : seconds) {
        set(busy += second.busy, total += 1000, second.used, received += second.received, sent += second.sent);
        clock.advance(1s);
        EXPECT_EQ(take().size(), second.reported) << "in second " << clock.elapsed() / 1s;
    }
}

TEST_F(SystemMetricsServiceTest, SurvivesCountersThatStartAgain) {
    set(5000, 9000, 500, 5000, 5000);
    service.start();
    settle();
    set(10, 20, 500, 10, 10);
    clock.advance(1s);
    const QByteArray sent = take().value(0);
    EXPECT_TRUE(sent.contains(R"("cpu":{"usagePercent":0,)")) << sent.constData();
    EXPECT_TRUE(sent.contains(R"("uploadSpeedKbps":0,"downloadSpeedKbps":0,)")) << sent.constData();
}

TEST_F(SystemMetricsServiceTest, BeginsAnewWithEachDevice) {
    set(0, 0, 500);
    service.start();
    clock.advance(1s);
    EXPECT_EQ(take().size(), 1);

    hub.setReceiverActive(ReceiverType::usb, false);
    clock.advance(1min);
    set(900, 1000, 500); // while nobody asked
    hub.setReceiverActive(ReceiverType::usb, true);
    clock.advance(1s);
    const QByteArray sent = take().value(0);
    EXPECT_TRUE(sent.contains(R"("cpu":{"usagePercent":0,)")) << sent.constData();
}
