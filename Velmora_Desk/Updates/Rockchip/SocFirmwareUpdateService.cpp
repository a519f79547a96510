/*
 * Takes one firmware update from the first check of the device to the last report, with runUpdate
 * as the only way in. The order is the point: staging the tool, fetching the image and looking for
 * stray loaders come first, while nothing has been asked of the device yet; only then is it sent
 * to its loader and written. A step that can't go on calls fail, whose exception runUpdate turns
 * into a failed report and false. When the tool's folder is already in use, the preparation is
 * left out and the run goes straight to runUpgrade.
 */
#include "Updates/Rockchip/SocFirmwareUpdateService.h"

#include "Base/Files.h"
#include "Platform/Files/Places.h"
#include "Updates/ChipLoader.h"
#include "Updates/WorkFolder.h"

#include <QFile>
#include <QRegularExpression>

namespace {

// The first bounds the whole wait in requestLoader, the second a single listing. The wait looks at
// its deadline only between listings, so one that starts at 29 s may end as late as about 39 s.
constexpr auto waitLoaderTimeoutSeconds = 30s, longestListing = 10s;
constexpr int mostLooks = 3;        // the tool may fail once
// Must stay four characters long: downloadFirmware reads just four bytes to compare with it.
constexpr auto imageStart = "RKFW"; // of every image that the tool takes

namespace SocFirmwareUpdateError {
constexpr auto rosettaInstallFailed = "Rosetta installation failed: there is none for this processor";
constexpr auto toolNotFound = "upgrade_tool not found in app resources.";
constexpr auto firmwareNotFound = "update.img not found in app resources.";
constexpr auto loaderNotDetected = "Device not detected in Loader/Maskrom mode. Please reconnect and try again.";
} // namespace SocFirmwareUpdateError

} // namespace

// The run is held by reference and must outlive this object.
SocFirmwareUpdateService::SocFirmwareUpdateService(UpdateRun &run, StatusCallback statusCallback,
                                                   LogCallback logCallback)
    : run(run), statusCallback(std::move(statusCallback)), logCallback(std::move(logCallback)) {}

bool SocFirmwareUpdateService::runUpdate() {
    try {
        // Asked before the folder is opened below, because the answer decides how it is opened.
        const bool isUnderWay = WorkFolder::isInUse(toolFolder);
        const WorkFolder runtime(toolFolder, isUnderWay), downloads("DownloadedSocFirmware", run.isRepeated());
        const Tool tool{runtime.file("upgrade_tool"), runtime.path};
        QString image;
        if (!isUnderWay) {
            logCallback("🔍 Checking device connection...");
            // On a repeated try the device may be in its loader, where the link doesn't see it.
            if (!run.device && !run.isRepeated()) {
                report(UpdateStage::usbRequired, "Please connect USB for SOC update...");
                return false;
            }
            requireRosetta();
            run.requireAccess({.vendor = ChipLoader::rockchip});
            stageTool(tool);
            image = downloadFirmware(downloads);
            run.prepareFlash(tool);
            // A device in its loader can't say over the link who it is, so its identity is
            // compared only when it isn't there.
            if (!isInLoader(tool))
                run.requireSameDevice();
        }

        // Read from the folder, to which downloadFirmware has handed the version with the image: a
        // run that has skipped the download has no other source here.
        run.version = downloads.version();
        run.beginWriting();
        if (!isUnderWay)
            run.beginFlash();
        const auto updating = run.raiseFlag("isSocUpdating");
        // Set before the request goes out, so that each report from here on carries it, that of a
        // failure included.
        isRebootRequested = true;
        if (!isUnderWay)
            requestLoader(tool);
        logCallback("🚀 Starting Firmware Upgrade (uf)...");
        report(UpdateStage::updating, "Device update is happening, please don't disconnect the wire");
        // A failure throws past the end of the record below. The flash stays noted as unfinished
        // and can be offered again.
        if (!runUpgrade(tool, image))
            fail("❌ SOC firmware upgrade failed.", "Firmware upgrade failed. Please try again.");
        // Ended before the wait below, so that a program closed in those five seconds doesn't find
        // a finished flash noted as unfinished.
        run.unfinished.end();

        report(UpdateStage::initializing, "initializing the latest Device update, please wait...");
        run.wait(5s);
        report(UpdateStage::successful, "The Device has been updated successfully.");
        logCallback("✅ SOC firmware update complete");
        return true;
    } catch (const UpdateError &error) {
        // Whatever fail throws, here or in a called step, ends here. The flag that report adds
        // tells the callback whether the device had already been told to leave.
        report(UpdateStage::failed, error.description);
        return false;
    }
}

// The tool is built for x86-64.
void SocFirmwareUpdateService::requireRosetta() {
    logCallback("🔍 Checking Rosetta...");
    if (canRunX64Tools())
        return logCallback("✅ Rosetta already installed. Skipping installation.");
    logCallback("⚠️ Rosetta not installed. Installing...");
    report(UpdateStage::rosettaRequired, "One-time setup required to run the SOC update tool, please wait...");
    fail(QString("❌ Rosetta installation failed: ") + SocFirmwareUpdateError::rosettaInstallFailed,
         "Rosetta could not be installed. Please install it manually (Terminal: softwareupdate --install-rosetta) and "
         "retry.");
}

// The tool writes beside itself, which it may not where it is installed.
void SocFirmwareUpdateService::stageTool(const Tool &tool) {
    const QString installed = Places::installedFile("upgrade_tool");
    if (installed.isEmpty())
        fail("❌ upgrade_tool not found in app bundle (expected Resources/upgrade_tool)",
             SocFirmwareUpdateError::toolNotFound);
    // saveFile answers with the text of an error; an empty one means that the copy is there.
    if (const QString error = saveFile(tool.program, contentOf(installed)); !error.isEmpty())
        fail("❌ Failed to stage upgrade_tool into a writable folder: " + error,
             "Could not prepare upgrade_tool: " + error);
    // Qt's hexadecimal digits stand for owner, current user, group and others: 7 is read, write
    // and run, 5 is read and run. Only the content was copied, so without this the copy might not
    // be allowed to run.
    QFile::setPermissions(tool.program, QFile::Permissions(0x7755));

    if (const QString config = Places::installedFile("config.ini"); config.isEmpty())
        logCallback("⚠️ No config.ini found in app bundle — running without one. If upgrade_tool needs it, add "
                    "config.ini to the project the same way upgrade_tool was added.");
    else if (saveFile(tool.workingDirectory + "/config.ini", contentOf(config)).isEmpty())
        logCallback("✅ Staged config.ini alongside upgrade_tool");

    // The answer is dropped. What counts is that isInLoader throws if the tool doesn't run or a
    // foreign loader is waiting.
    isInLoader(tool); // a failure had better come now than after a long download
}

// The image arrives under a name ending in ".part" and gets its final name only after the check of
// its first bytes, so a download that broke off can't pass for a finished image.
QString SocFirmwareUpdateService::downloadFirmware(const WorkFolder &folder) {
    const auto failWith = [this](const QString &reason) {
        fail("❌ Firmware download failed: " + reason, "Firmware download failed: " + reason);
    };
    // The share is cut, not rounded: 0.997 shows 99%. Only a full 1 shows 100%, which the end of
    // the method reports itself.
    const auto reportProgress = [this](double done) {
        report(UpdateStage::downloading,
               QString("Downloading the latest SOC update... %1% completed").arg(int(done * 100)));
    };
    const QUrl url(run.product.downloadUrl, QUrl::StrictMode);
    const QString image = folder.keptFile(Web::fileNameOf(url, "update.img")), fresh = image + ".part";
    report(UpdateStage::downloading, "Downloading the latest SOC update, please wait...");
    logCallback("⬇ Downloading SOC firmware image from " + run.product.downloadUrl + "...");
    if (!url.isValid())
        failWith(SocFirmwareUpdateError::firmwareNotFound);
    run.renew(image, logCallback, [&] {
        if (const QString error = run.download(fresh, reportProgress).error; !error.isEmpty())
            failWith(error);
        // A web page sent in place of the image fails here, before it is kept. The file is open
        // only within this statement, so it is closed again when keep takes it over.
        if (QFile file(fresh); !file.open(QFile::ReadOnly) || file.read(4) != imageStart)
            failWith("what the server sent is no firmware image");
        folder.keep(fresh, image, run.product.version);
    });
    reportProgress(1);
    logCallback("✅ Firmware download complete: " + image);
    return image;
}

// Throws when another device is.
bool SocFirmwareUpdateService::isInLoader(const Tool &tool) {
    std::optional<QStringList> loaders = listLoaders(tool);
    // The listing above counts as the first look, so a limit of 3 allows two more, a second apart.
    // An empty list is an answer and ends the loop; only a tool that failed is asked again.
    for (int looks = 1; !loaders && looks < mostLooks; ++looks) {
        run.wait(1s);
        loaders = listLoaders(tool);
    }
    if (!loaders)
        fail("❌ upgrade_tool does not run", "Could not prepare upgrade_tool: it does not run here.");
    // No restart has been requested yet at this point, so a loader that the run can't account for
    // belongs to some other device.
    if (!loaders->isEmpty() && !run.mayBeInLoader())
        fail("❌ There is a loader already.", ChipLoader::otherIsThere);
    return !loaders->isEmpty();
}

void SocFirmwareUpdateService::requestLoader(const Tool &tool) {
    logCallback("🔁 Requesting device reboot to Loader mode...");
    // Remembered before the request, as the link may lose the device right after it.
    const std::optional<QString> told = run.connectedDevice();
    run.requestReboot("SOCFirmwareData");

    report(UpdateStage::updating, "Waiting for device to enter update mode...");
    logCallback("⏳ Waiting for RockUSB Loader device...");
    const Clock &clock = run.needs.clock;
    QStringList loaders;
    for (const auto deadline = clock.elapsed() + waitLoaderTimeoutSeconds; clock.elapsed() < deadline; run.wait(1s)) {
        // A listing that fails counts as an empty one here: the next round simply looks again
        // until the time is up.
        loaders = listLoaders(tool).value_or(QStringList());
        // May happen in round after round: noteDeparture writes only while there is still
        // something to clear.
        if (run.hasRestarted())
            run.unfinished.noteDeparture();
        // While the link still shows the device that was told to restart, a loader in the list
        // must be another's. If no device was known beforehand, there is nothing to compare and
        // the list alone decides.
        const bool hasLeft = !told || run.connectedDevice() != told;
        // Exactly one, because the upgrade command names no device and so couldn't choose between
        // two.
        if (hasLeft && loaders.size() == 1 && loaders.constFirst().contains("Loader", Qt::CaseInsensitive))
            return logCallback("✅ Rockchip loader detected.");
    }
    // The last listing picks the message: with two or more loaders the person hears of another
    // device, otherwise that none was detected.
    fail("❌ Loader device not detected.",
         loaders.size() > 1 ? ChipLoader::otherIsThere : SocFirmwareUpdateError::loaderNotDetected);
}

// A line for each device that waits for firmware; none when the tool doesn't work.
std::optional<QStringList> SocFirmwareUpdateService::listLoaders(const Tool &tool) {
    static const QRegularExpression mode("loader|maskrom", QRegularExpression::CaseInsensitiveOption);
    const Clock &clock = run.needs.clock;
    const Clock::Duration deadline = clock.elapsed() + longestListing;
    QStringList lines;
    const Tool::Result result = tool.run(
        {"ld"}, [&](const QString &line) { lines += line; }, run.stopToken(),
        [&] { return clock.elapsed() > deadline; });
    logCallback(result.launchError + lines.join('\n'));
    // Keeps apart two answers that look alike: no value if the exit code is below 0, an empty list
    // if the tool ran and named no loader. isInLoader fails on the first and goes on with the
    // second.
    return result.exitCode < 0 ? std::nullopt : std::optional(lines.filter(mode));
}

// The tool's exit status says nothing. From its start on it must finish.
bool SocFirmwareUpdateService::runUpgrade(const Tool &tool, const QString &image) {
    bool isWritten = false;
    // Gets neither the stop token nor the time limit that listLoaders passes. One line with either
    // phrase is enough for success, and later lines can't take it back.
    run.use(tool, {"uf", image}, [&](const QString &line) {
        logCallback(line);
        isWritten |= line.contains("Download Firmware Success") || line.contains("Reset Device Success");
    });
    return isWritten;
}

// Must never return: isInLoader, for one, reads its list right after the check that calls this.
// The first text goes to the log, the second to the person.
void SocFirmwareUpdateService::fail(const QString &logLine, const QString &message) {
    logCallback(logLine);
    throw UpdateError{message};
}
