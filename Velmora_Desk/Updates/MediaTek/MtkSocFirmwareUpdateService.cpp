#include "Updates/MediaTek/MtkSocFirmwareUpdateService.h"

#include "Link/UsbCentralManager.h"
#include "Platform/Files/Archive.h"
#include "Platform/Files/Places.h"
#include "Platform/Network/Download.h"
#include "Updates/WorkFolder.h"

#include <QFileInfo>

namespace {

constexpr DeviceAccess::Identity downloadMode{.vendor = 0x0E8D};
constexpr auto reason = "mtkSoc";

} // namespace

MtkSocFirmwareUpdateService::MtkSocFirmwareUpdateService(UpdateRun &run, const QString &firmwareUrl,
                                                         MtkStatusCallback statusCallback, LogCallback logCallback)
    : run(run), firmwareUrl(firmwareUrl), statusCallback(std::move(statusCallback)),
      logCallback(std::move(logCallback)) {}

bool MtkSocFirmwareUpdateService::runUpdate() {
    try {
        const QString toolPath = Places::installedFile("mtk/mtk");
        if (!QFileInfo(toolPath).isExecutable())
            return fail("Flasher missing from app");
        run.requireAccess(downloadMode);

        const WorkFolder work("ZentrikFirmware/MT");
        const QString archive = downloadZip(work);
        const auto updating = run.raiseFlag("isMtSocUpdating");
        statusCallback(Stage::extracting, "Preparing firmware…", -1);
        const QString folder = findFirmwareFolder(extractArchive(archive, work));
        if (folder.isEmpty())
            return fail("Firmware files not found in the package");
        PartitionPlan plan = buildPartitionPlan(folder, logCallback);
        if (plan.queue.isEmpty())
            return fail("No flashable partitions found");
        statusCallback(Stage::extracting, "Preparing firmware…", -1);
        expandSparseImages(plan, work.file("raw"), logCallback, run.stopToken());
        return handOver(toolPath, plan);
    } catch (const UpdateError &error) {
        logCallback("MTK update error: " + error.description);
        return fail("Update failed: " + error.description);
    }
}

QString MtkSocFirmwareUpdateService::downloadZip(const WorkFolder &work) {
    const QUrl url(firmwareUrl, QUrl::StrictMode);
    if (!url.isValid())
        throw UpdateError{"Bad firmware URL"};
    const auto report = [this](double done) { statusCallback(Stage::downloading, "Downloading firmware…", done); };
    report(0);
    const QString archive = work.file("firmware.zip");
    const Web::Download download = Web::download(url, archive, run.stopToken(), report);
    if (download.refusedStatus)
        throw UpdateError{QString("Download failed (HTTP %1)").arg(download.refusedStatus)};
    if (!download.error.isEmpty())
        throw UpdateError{download.error};
    return archive;
}

QString MtkSocFirmwareUpdateService::extractArchive(const QString &archive, const WorkFolder &work) {
    const QString folder = work.file("extracted");
    makeEmptyFolder(folder);
    if (const QString error = unpackArchive(archive, folder, run.stopToken()); !error.isEmpty())
        throw UpdateError{"Extract failed: " + error};
    QFile::remove(archive); // the raw images need the room
    return folder;
}

bool MtkSocFirmwareUpdateService::handOver(const QString &toolPath, const PartitionPlan &plan) {
    const WorkFolder session("mtk-session");
    Tool tool{toolPath, session.path};
    const QString libraries = tool.environment.value("LD_LIBRARY_PATH"), toolFolder = QFileInfo(toolPath).path();
    tool.environment.insert("LD_LIBRARY_PATH",
                            libraries.isEmpty() ? toolFolder : QString(libraries + ':' + toolFolder));
    tool.environment.insert("PYTHONUNBUFFERED", "1");

    UsbCentralManager &link = run.needs.link;
    run.onMain([&link] { link.setFirmwareUpdating(reason); });
    const auto resume = qScopeGuard([&] { run.post([&link] { link.resumeAfterFirmwareUpdate(reason); }); });
    requestFlashMode();
    run.onMain([&link] { link.releaseForFlasher(reason); });
    return MtkFlasher(run, tool, plan, statusCallback, logCallback).flashDevice();
}

void MtkSocFirmwareUpdateService::requestFlashMode() {
    if (!run.isConnected())
        return logCallback("Device not connected over USB — expecting manual BROM mode");
    run.requestReboot("MTKFirmwareData");
    logCallback("Sent reboot-to-flash-mode command to device");
    run.wait(2s);
}

bool MtkSocFirmwareUpdateService::fail(const QString &message) {
    statusCallback(Stage::failed, message, -1);
    return false;
}
