#include "Updates/MediaTek/MtkSocFirmwareUpdateService.h"

#include "Link/UsbCentralManager.h"
#include "Platform/Files/Archive.h"
#include "Platform/Files/Places.h"
#include "Updates/ChipLoader.h"
#include "Updates/WorkFolder.h"

#include <QDir>

namespace {

constexpr auto reason = "mtkSoc";

} // namespace

MtkSocFirmwareUpdateService::MtkSocFirmwareUpdateService(UpdateRun &run, MtkStatusCallback statusCallback,
                                                         LogCallback logCallback)
    : run(run), statusCallback(std::move(statusCallback)), logCallback(std::move(logCallback)) {}

bool MtkSocFirmwareUpdateService::runUpdate() {
    try {
        const QString toolPath = Places::installedFile("mtk/mtk");
        if (!QFileInfo(toolPath).isExecutable())
            return fail("Flasher missing from app");
        run.requireAccess({.vendor = ChipLoader::mediaTek});

        const bool isUnderWay = WorkFolder::isInUse(sessionFolder);
        const WorkFolder work("ZentrikFirmware/MT", run.isRepeated());
        const QString package = work.file("extracted");
        QString archive;
        if (!isUnderWay)
            run.renew(package, logCallback, [&] { archive = downloadZip(work); });
        const auto updating = run.raiseFlag("isMtSocUpdating");
        statusCallback(Stage::extracting, "Preparing firmware…", -1);
        if (!archive.isEmpty())
            run.renew(package, logCallback, [&] {
                QDir(work.file("raw")).removeRecursively(); // what was made of the earlier one
                extractArchive(archive, work, package);
            });
        run.version = work.version();
        const QString folder = findFirmwareFolder(package);
        if (folder.isEmpty())
            return fail("Firmware files not found in the package");
        PartitionPlan plan = buildPartitionPlan(folder, logCallback);
        if (plan.queue.isEmpty())
            return fail("No flashable partitions found");
        statusCallback(Stage::extracting, "Preparing firmware…", -1);
        expandSparseImages(plan, work.file("raw"), logCallback, run.stopToken());
        return handOver(toolPath, plan, isUnderWay);
    } catch (const UpdateError &error) {
        logCallback("MTK update error: " + error.description);
        return fail("Update failed: " + error.description);
    }
}

QString MtkSocFirmwareUpdateService::downloadZip(const WorkFolder &work) {
    if (!QUrl(run.product.downloadUrl, QUrl::StrictMode).isValid())
        throw UpdateError{"Bad firmware URL"};
    const auto report = [this](double done) { statusCallback(Stage::downloading, "Downloading firmware…", done); };
    report(0);
    const QString archive = work.file("firmware.zip");
    const Web::Download download = run.download(archive, report);
    if (download.refusedStatus)
        throw UpdateError{QString("Download failed (HTTP %1)").arg(download.refusedStatus)};
    if (!download.error.isEmpty())
        throw UpdateError{download.error};
    return archive;
}

// `folder` appears only when all of it is there.
void MtkSocFirmwareUpdateService::extractArchive(const QString &archive, const WorkFolder &work,
                                                 const QString &folder) {
    const QString incomplete = folder + ".part";
    makeEmptyFolder(incomplete);
    if (const QString error = unpackArchive(archive, incomplete, run.stopToken()); !error.isEmpty())
        throw UpdateError{"Extract failed: " + error};
    QFile::remove(archive); // the raw images need the room
    work.keep(incomplete, folder, run.product.version);
}

bool MtkSocFirmwareUpdateService::handOver(const QString &toolPath, const PartitionPlan &plan, bool isUnderWay) {
    const WorkFolder session(sessionFolder, isUnderWay);
    Tool tool{toolPath, session.path};
    const QString libraries = tool.environment.value("LD_LIBRARY_PATH"), toolFolder = QFileInfo(toolPath).path();
    tool.environment.insert("LD_LIBRARY_PATH",
                            libraries.isEmpty() ? toolFolder : QString(libraries + ':' + toolFolder));
    tool.environment.insert("PYTHONUNBUFFERED", "1");

    if (!isUnderWay) {
        run.prepareFlash(tool);
        requireNoOtherDevice();
    }
    UsbCentralManager &link = run.needs.link;
    run.onMain([&link] { link.setFirmwareUpdating(reason); });
    const auto resume = qScopeGuard([&] { run.post([&link] { link.resumeAfterFirmwareUpdate(reason); }); });
    if (!isUnderWay) {
        run.beginFlash();
        requestFlashMode();
    }
    run.onMain([&link] { link.releaseForFlasher(reason); });
    const bool isFlashed = MtkFlasher(run, tool, plan, statusCallback, logCallback).flashDevice();
    if (isFlashed)
        run.unfinished.end();
    return isFlashed;
}

// Without a connection the person brings the device when the tool waits for it, as they have to after a failed try.
void MtkSocFirmwareUpdateService::requireNoOtherDevice() {
    if (!run.isRepeated())
        run.awaitReturn();
    if (!run.needs.usb.idsOf(ChipLoader::isLoader).isEmpty() && !run.mayBeInLoader())
        throw UpdateError{ChipLoader::otherIsThere};
    if (run.connectedDevice() || run.isNeedless)
        run.requireSameDevice();
}

void MtkSocFirmwareUpdateService::requestFlashMode() {
    if (!run.connectedDevice())
        return logCallback("Device not connected over USB — expecting manual BROM mode");
    run.requestReboot("MTKFirmwareData");
    logCallback("Sent reboot-to-flash-mode command to device");
    run.wait(2s);
}

bool MtkSocFirmwareUpdateService::fail(const QString &message) {
    statusCallback(Stage::failed, message, -1);
    return false;
}
