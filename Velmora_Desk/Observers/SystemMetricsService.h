#pragma once

#include "Base/Clock.h"
#include "Base/SerialQueue.h"
#include "Hub/DataCentralManager.h"
#include "Models/SystemMetrics.h"
#include "Platform/Session/HostFigures.h"

// Tells the device about the load on the computer: at most once a second, and only when it has changed enough since it
// was last told. Without a device, nothing is measured.
class SystemMetricsService {
public:
    SystemMetricsService(DataCentralManager &hub, Clock &clock, const HostFigures &figures);

    void start(); // once

private:
    void watch();
    void readHostFacts();
    void sample();
    double processorUsage();
    MemoryData memory() const;
    NetworkData network();
    StorageData storage() const;

    DataCentralManager &hub;
    Clock &clock;
    const HostFigures &figures;

    SystemMetricsData sampled; // holds the facts that never change from the start
    std::optional<SystemMetricsData> reported;
    HostFigures::ProcessorTime lastProcessorTime;
    HostFigures::Network lastNetwork;
    Clock::Duration lastNetworkTime{0};

    SerialQueue queue{"SystemMetrics"};
    Timer timer;
    QObject whileAlive;
};
