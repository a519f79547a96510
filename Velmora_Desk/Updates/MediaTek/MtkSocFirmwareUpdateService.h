#pragma once

#include "Updates/MediaTek/MtkFlasher.h"

class WorkFolder;

// Brings a MediaTek chip up to date: makes a plan of the firmware package, and only when nothing is wrong with that,
// hands the device over to the vendor's tool. One object serves one run.
class MtkSocFirmwareUpdateService {
public:
    using Stage = MtkStage;

    MtkSocFirmwareUpdateService(UpdateRun &run, MtkStatusCallback statusCallback, LogCallback logCallback);

    bool runUpdate();

    // The work folder in which the tool runs.
    static constexpr auto sessionFolder = "mtk-session";

private:
    QString downloadZip(const WorkFolder &work);
    void extractArchive(const QString &archive, const WorkFolder &work, const QString &folder);
    bool handOver(const QString &toolPath, const PartitionPlan &plan, bool isUnderWay);
    void requireNoOtherDevice();
    void requestFlashMode();
    bool fail(const QString &message);

    UpdateRun &run;
    const MtkStatusCallback statusCallback;
    const LogCallback logCallback;
};
