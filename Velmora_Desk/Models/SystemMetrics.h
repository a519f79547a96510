/*
 * Plain value types that hold one reading of the computer's load and shape it into a single
 * message. They nest: the list in StorageData holds a DriveData for each drive, SystemMetricsData
 * joins the six parts, and SystemMetricsDataRequest wraps them with the method and data type.
 * Every number starts at 0, so a part that is left unfilled still holds defined values.
 */
#pragma once

#include "Models/Record.h"

// The load on the computer, as its message "systemMetrics" tells the device. Frequencies, temperatures, the
// graphics load and the speed of disks are not measured: they stay 0.

struct CpuData {
    double usagePercent = 0;
    qint64 coreCount = 0;
    double frequencyMHz = 0;
    double maxFrequencyMHz = 0;
    double temperatureCelsius = 0;
    QString processorName;
    // Each struct here repeats all its fields in RECORD; a new field belongs in both places to
    // keep it so.
    RECORD(CpuData, usagePercent, coreCount, frequencyMHz, maxFrequencyMHz, temperatureCelsius, processorName)
};

struct MemoryData {
    double usagePercent = 0;
    double usedMB = 0;
    double availableMB = 0;
    double totalMB = 0;
    RECORD(MemoryData, usagePercent, usedMB, availableMB, totalMB)
};

struct GpuData {
    QString gpuName;
    double usagePercent = 0;
    double temperatureCelsius = 0;
    double vramUsedMB = 0;
    double vramTotalMB = 0;
    double vramUsagePercent = 0;
    RECORD(GpuData, gpuName, usagePercent, temperatureCelsius, vramUsedMB, vramTotalMB, vramUsagePercent)
};

// Left untouched, it reads as no connection: both speeds 0, no adapter name and isConnected false.
struct NetworkData {
    double uploadSpeedKbps = 0;
    double downloadSpeedKbps = 0;
    QString adapterName;
    bool isConnected = false;
    RECORD(NetworkData, uploadSpeedKbps, downloadSpeedKbps, adapterName, isConnected)
};

struct DriveData {
    QString driveName; // where it is mounted
    double totalGB = 0;
    double usedGB = 0;
    double freeGB = 0;
    double usagePercent = 0;
    RECORD(DriveData, driveName, totalGB, usedGB, freeGB, usagePercent)
};

// One entry for each drive, but a single pair of speeds for them all.
struct StorageData {
    QList<DriveData> drives;
    double readSpeedMBps = 0;
    double writeSpeedMBps = 0;
    RECORD(StorageData, drives, readSpeedMBps, writeSpeedMBps)
};

struct SystemInfoData {
    QString osName;
    QString osVersion;
    QString hostname;
    qint64 uptimeSeconds = 0;
    QString timestamp; // local time of day, 12-hour clock
    RECORD(SystemInfoData, osName, osVersion, hostname, uptimeSeconds, timestamp)
};

struct SystemMetricsData {
    CpuData cpu;
    MemoryData memory;
    GpuData gpu;
    NetworkData network;
    StorageData storage;
    SystemInfoData system;
    RECORD(SystemMetricsData, cpu, memory, gpu, network, storage, system)
};

// The defaults already name the message, so a sender has only systemMetricsData to fill in.
struct SystemMetricsDataRequest {
    QString method = "update";
    QString dataType = "systemMetrics";
    SystemMetricsData systemMetricsData;
    RECORD(SystemMetricsDataRequest, method, dataType, systemMetricsData)
};
