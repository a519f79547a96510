#include "Observers/SystemMetricsService.h"

#include "Base/Log.h"

#include <QLocale>
#include <QSysInfo>

#include <cmath>

namespace {

constexpr double MiB = 1024 * 1024, GiB = 1024 * MiB;

double toTenths(double value) { return std::round(value * 10) / 10; }
double percent(double part, double whole) { return whole > 0 ? toTenths(part / whole * 100) : 0; }
double since(quint64 earlier, quint64 now) { return now > earlier ? double(now - earlier) : 0; }

bool isWorthReporting(const SystemMetricsData &before, const SystemMetricsData &now) {
    const auto differs = [](double a, double b, double threshold) { return toTenths(std::abs(a - b)) > threshold; };
    return differs(before.cpu.usagePercent, now.cpu.usagePercent, 1) ||
           differs(before.memory.usagePercent, now.memory.usagePercent, 0.5) ||
           differs(before.network.uploadSpeedKbps, now.network.uploadSpeedKbps, 10) ||
           differs(before.network.downloadSpeedKbps, now.network.downloadSpeedKbps, 10);
}

} // namespace

SystemMetricsService::SystemMetricsService(DataCentralManager &hub, Clock &clock, const HostFigures &figures)
    : hub(hub), clock(clock), figures(figures) {}

void SystemMetricsService::start() {
    queue.post([this] { readHostFacts(); });
    QObject::connect(&hub, &DataCentralManager::receiverAdded, &whileAlive, [this] { watch(); });
    QObject::connect(&hub, &DataCentralManager::receiverRemoved, &whileAlive, [this] { timer.cancel(); });
    if (hub.hasReceiver())
        watch();
    logLine("[SystemMetrics] Service started");
}

void SystemMetricsService::watch() {
    queue.post([this] {
        reported.reset(); // a device that has just come knows nothing
        processorUsage();
        network();
    });
    timer = clock.every(1s, queue, [this] { sample(); });
}

void SystemMetricsService::readHostFacts() {
    const auto orUnknown = [](const QString &name, const char *unknown) { return name.isEmpty() ? unknown : name; };
    sampled.cpu.coreCount = figures.processorCount();
    sampled.cpu.processorName = orUnknown(figures.processorName(), "Unknown CPU");
    sampled.gpu.gpuName = orUnknown(figures.graphicsName(), "Unknown GPU");
    sampled.system.osName = QSysInfo::prettyProductName();
    sampled.system.osVersion = QSysInfo::productVersion();
    sampled.system.hostname = QSysInfo::machineHostName();
}

void SystemMetricsService::sample() {
    sampled.cpu.usagePercent = processorUsage();
    sampled.memory = memory();
    sampled.network = network();
    sampled.storage = storage();
    sampled.system.uptimeSeconds = figures.uptimeSeconds();
    sampled.system.timestamp = QLocale().toString(clock.now().time(), "hh:mm:ss Ap");

    if (reported && !isWorthReporting(*reported, sampled))
        return;
    if (hub.send(SystemMetricsDataRequest{.systemMetricsData = sampled}))
        reported = sampled;
}

// The load since the last call.
double SystemMetricsService::processorUsage() {
    const auto last = std::exchange(lastProcessorTime, figures.processorTime());
    return percent(since(last.busy, lastProcessorTime.busy), since(last.total, lastProcessorTime.total));
}

MemoryData SystemMetricsService::memory() const {
    const HostFigures::Memory memory = figures.memory();
    const double used = since(memory.available, memory.total);
    return {percent(used, memory.total), std::round(used / MiB), std::round(memory.available / MiB),
            std::round(memory.total / MiB)};
}

// The speeds since the last call.
NetworkData SystemMetricsService::network() {
    const auto last = std::exchange(lastNetwork, figures.network());
    const double seconds = std::chrono::duration<double>(clock.elapsed() - lastNetworkTime).count();
    lastNetworkTime = clock.elapsed();
    const auto speed = [&](quint64 earlier, quint64 now) {
        return seconds > 0 ? toTenths(since(earlier, now) * 8 / seconds / 1000) : 0;
    };
    const bool isConnected = !lastNetwork.adapter.isEmpty();
    return {speed(last.sent, lastNetwork.sent), speed(last.received, lastNetwork.received),
            isConnected ? lastNetwork.adapter : "Unknown", isConnected};
}

StorageData SystemMetricsService::storage() const {
    StorageData storage;
    for (const HostFigures::Volume &volume : figures.volumes()) {
        const double used = since(volume.available, volume.total);
        storage.drives += {volume.path, toTenths(volume.total / GiB), toTenths(used / GiB),
                           toTenths(volume.available / GiB), percent(used, volume.total)};
    }
    return storage;
}
