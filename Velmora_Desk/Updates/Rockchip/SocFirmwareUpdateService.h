#pragma once

#include "Platform/Programs/Tool.h"
#include "Updates/UpdateRun.h"

class WorkFolder;

// Brings a Rockchip chip up to date: asks the device to restart into its loader, and has the vendor's `upgrade_tool`
// write the image. One object serves one run.
class SocFirmwareUpdateService {
public:
    // `isRebootRequested`: the device has been told to leave the link.
    using StatusCallback = std::function<void(UpdateStage stage, const QString &message, bool isRebootRequested)>;

    SocFirmwareUpdateService(UpdateRun &run, StatusCallback statusCallback, LogCallback logCallback);

    bool runUpdate();

    // The work folder in which the tool runs.
    static constexpr auto toolFolder = "RockchipToolRuntime";

private:
    void requireRosetta();
    void stageTool(const Tool &tool);
    QString downloadFirmware(const WorkFolder &folder);
    bool isInLoader(const Tool &tool);
    void requestLoader(const Tool &tool);
    std::optional<QStringList> listLoaders(const Tool &tool);
    bool runUpgrade(const Tool &tool, const QString &image);

    void report(UpdateStage stage, const QString &message) { statusCallback(stage, message, isRebootRequested); }
    [[noreturn]] void fail(const QString &logLine, const QString &message);

    UpdateRun &run;
    const StatusCallback statusCallback;
    const LogCallback logCallback;
    bool isRebootRequested = false;
};
