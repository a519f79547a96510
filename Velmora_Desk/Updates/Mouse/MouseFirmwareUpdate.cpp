#include "Updates/Mouse/MouseFirmwareUpdate.h"

#include "Base/Files.h"
#include "Updates/Mouse/MouseFirmwareUpdateError.h"
#include "Updates/WorkFolder.h"

#include <QRegularExpression>
#include <QtEndian>

using namespace MouseFirmwareUpdateError;

namespace {

constexpr quint8 REPORT_ID_CMD = 4, REPORT_ID_DFU = 5, REPORT_ID_STATUS = 6;
constexpr int FLASH_PAGE_SIZE = 256;
constexpr quint32 FLASH_WRITE_START_ADDR = 0x2010;

// A command is acknowledged with its first byte.
constexpr auto initCommand = "80 A0 00", eraseCommand = "81 FF 00200000", finalizeCommand = "85 A0 00";

constexpr int deviceLooks = 40, statusReads = 20, pagesPerLine = 20;
constexpr int flashReportLength = 265;

constexpr auto otherIsThere = "Another Velmora is plugged in. Please unplug that one, and press UPDATE again.";

quint32 addressOf(int page) { return FLASH_WRITE_START_ADDR + FLASH_PAGE_SIZE * page; }

QByteArray flashReport(quint8 command, quint32 address, quint8 mode, const QByteArray &bytes = {}) {
    QByteArray report(flashReportLength, char(0xFF));
    report[0] = REPORT_ID_DFU;
    report[1] = char(command);
    qToLittleEndian(address, report.data() + 3);
    report[7] = char(mode);
    return report.replace(8, bytes.size(), bytes);
}

// A text is no firmware but some server's error page. Firmware has bytes that are in none, though perhaps not at first.
bool isText(const QByteArray &bytes) {
    return std::ranges::all_of(bytes, [](char byte) { return uchar(byte) >= ' ' || isspace(byte); });
}

// Only the maker knows what an image for the mouse looks like, but all the world knows these: archives, images of the
// chips and of disks, and programs.
bool isSomethingElse(const QByteArray &bytes) {
    struct Mark {
        qsizetype at;
        const char *hex;
    };
    constexpr Mark marks[] = {
        {0, "504B0304"},           // ZIP, and so the device's package
        {0, "504B0506"},           // an empty ZIP
        {0, "1F8B08"},             // gzip
        {4, "314159265359"},       // bzip2
        {0, "FD377A585A00"},       // xz
        {0, "28B52FFD"},           // zstd
        {0, "04224D18"},           // lz4
        {0, "377ABCAF271C"},       // 7z
        {0, "526172211A07"},       // RAR
        {257, "7573746172"},       // tar
        {0, "524B4657"},           // Rockchip: all that is on the chip
        {0, "524B4146"},           // Rockchip: its partitions
        {0, "4C445220"},           // Rockchip: its loader
        {0, "454D4D435F424F4F54"}, // MediaTek: a preloader for eMMC
        {0, "5546535F424F4F54"},   // MediaTek: a preloader for UFS
        {0, "3AFF26ED"},           // Android: a sparse image
        {0, "414E44524F494421"},   // Android: its kernel
        {0, "68737173"},           // squashfs
        {1080, "53EF0100"},        // ext4
        {512, "4546492050415254"}, // a disk
        {0, "7F454C46"},           // a program for Linux
        {0, "4D5A9000"},           // for Windows
        {0, "CFFAEDFE"},           // for a Mac
        {0, "CAFEBABE"},           // for several kinds of Mac
    };
    return std::ranges::any_of(marks, [&](const Mark &mark) {
        const QByteArray expected = QByteArray::fromHex(mark.hex);
        return bytes.mid(mark.at, expected.size()) == expected;
    });
}

QByteArray pageReport(int page, const QByteArray &bytes) { return flashReport(0x81, addressOf(page), 0x40, bytes); }
QByteArray terminatorReport(int pageCount) { return flashReport(0xFF, addressOf(pageCount), 0x18); }

} // namespace

MouseFirmwareUpdate::MouseFirmwareUpdate(UpdateRun &run, const QString &bootloaderCommand,
                                         StatusCallback statusCallback, LogCallback logCallback)
    : run(run), bootloaderCommand(bootloaderCommand), statusCallback(std::move(statusCallback)),
      logCallback(std::move(logCallback)) {}

bool MouseFirmwareUpdate::runUpdate() {
    try {
        statusCallback(UpdateStage::downloading, "Downloading the latest Mouse update, please wait...");
        run.wait(300ms);
        const auto updating = run.raiseFlag("isMouseUpdating");
        performDFU(downloadFirmware());
        run.unfinished.end();
        statusCallback(UpdateStage::successful, "The Mouse has been updated successfully.");
        run.wait(1500ms);
        return true;
    } catch (const UpdateCancelled &cancellation) {
        logCallback("❌ Update cancelled");
        statusCallback(UpdateStage::cancelled, cancellation.description);
    } catch (const UpdateError &error) {
        logCallback("❌ " + error.description);
        statusCallback(UpdateStage::failed, error.description);
    }
    return false;
}

QByteArray MouseFirmwareUpdate::downloadFirmware() {
    logCallback("⬇ Downloading Mouse firmware...");
    const QUrl url(run.product.downloadUrl, QUrl::StrictMode);
    if (!url.isValid())
        throw downloadFailed("Invalid firmware URL");
    const WorkFolder folder(workFolder, run.unfinished.product().has_value());
    const QString firmwarePath = folder.keptFile(Web::fileNameOf(url, "mouse_firmware.bin")),
                  fresh = firmwarePath + ".part";
    run.renew(firmwarePath, logCallback, [&] {
        const Web::Download download = run.download(fresh);
        if (!download.error.isEmpty())
            throw download.refusedStatus ? downloadFailed("Bad server response") : UpdateError{download.error};
        const QByteArray firmware = contentOf(fresh);
        if (firmware.isEmpty())
            throw firmwareFileMissing();
        if (isText(firmware) || isSomethingElse(firmware))
            throw downloadFailed("what the server sent is no firmware image");
        if (const QString error = saveFile(fresh, firmware); !error.isEmpty()) // a download isn't safe on the disk yet
            throw UpdateError{error};
        folder.keep(fresh, firmwarePath, run.product.version);
    });
    run.version = folder.version();
    statusCallback(UpdateStage::downloading, "Downloading the latest Mouse update, 100% completed");
    logCallback("✅ Download complete: " + firmwarePath);
    return contentOf(firmwarePath);
}

void MouseFirmwareUpdate::performDFU(const QByteArray &firmware) {
    logCallback("🔍 Locating device...");
    run.awaitReturn();
    waitForDevice();
    run.requireSameDevice();
    run.beginWriting();
    const bool isInApp = controller.device().interface.product == MouseController::APP_PID;
    if (isInApp)
        requireBootloader();
    run.noteBegin(run.device.value_or(QString()));
    if (isInApp)
        jumpToBootloader();

    statusCallback(UpdateStage::updating, "Updating the latest Mouse update, please wait...");
    logCallback("➡ Initializing...");
    run.wait(500ms);
    controller.sendReport(REPORT_ID_CMD, QByteArray::fromHex(initCommand));
    waitForAck(0x80, "Initialization", 30);

    logCallback("➡ Erasing...");
    controller.sendReport(REPORT_ID_CMD, QByteArray::fromHex(eraseCommand));
    waitForAck(0x81, "Flash Erase", 120);
    run.wait(2s);

    programFlash(firmware);

    logCallback("➡ Finalizing...");
    controller.sendReport(REPORT_ID_CMD, QByteArray::fromHex(finalizeCommand));
    logCallback("✅ Finalize command sent successfully — waiting for device to actually switch to Application mode");
    waitForReenumeration(MouseController::APP_PID, "Application");
    controller.closeDevice();
    logCallback("✅ Firmware Update Successful!");
}

void MouseFirmwareUpdate::waitForDevice() {
    logCallback("⏳ Waiting for device (APP or DFU) to appear...");
    const auto open = [this] {
        return controller.openDevice(MouseController::APP_PID) || controller.openDevice(MouseController::DFU_PID);
    };
    if (!lookForController(open)) {
        statusCallback(UpdateStage::cancelled, UpdateCancelled().description);
        throw deviceNotFound();
    }
    const bool isInApp = controller.device().interface.product == MouseController::APP_PID;
    logCallback(isInApp ? "✅ Device detected in APP mode" : "✅ Device detected in DFU mode");
}

bool MouseFirmwareUpdate::isBootloaderCommand(const QString &text) {
    static const QRegularExpression fiveBytes(R"(\A[0-9A-Fa-f]{10}\z)");
    return fiveBytes.match(text).hasMatch();
}

void MouseFirmwareUpdate::requireBootloader() const {
    if (!isBootloaderCommand(bootloaderCommand))
        throw bootloaderCommandMissing();
    run.requireAccess({MouseController::DFU_VID, MouseController::DFU_PID});
}

void MouseFirmwareUpdate::jumpToBootloader() {
    logCallback("➡ Jumping to Bootloader (DFU)...");
    controller.sendReport(REPORT_ID_CMD, QByteArray::fromHex(bootloaderCommand.toLatin1()));
    waitForReenumeration(MouseController::DFU_PID, "DFU/Bootloader");
}

void MouseFirmwareUpdate::waitForReenumeration(quint16 productId, const QString &label) {
    controller.closeDevice();
    logCallback("⏳ Waiting for device to re-enumerate as " + label + "...");
    run.wait(9s);
    if (!lookForController([&] { return controller.openDevice(productId); }))
        throw ackTimeout("Timeout: Device failed to re-appear as " + label);
    logCallback("✅ Device reappeared as " + label);
}

bool MouseFirmwareUpdate::lookForController(const std::function<bool()> &open) {
    for (int look = 0; look < deviceLooks; ++look) {
        controller.logConnectedHIDDevices();
        if (open())
            return true;
        if (controller.hasDouble)
            throw UpdateError{otherIsThere};
        run.wait(500ms);
    }
    return false;
}

void MouseFirmwareUpdate::waitForAck(quint8 expected, const QString &phase, int looks) {
    Hid::Device &device = controller.device();
    const int length = device.interface.lengths.feature;
    run.wait(100ms);
    for (int look = 0; look < looks; ++look) {
        const auto feature = length > 0 ? device.featureReport(REPORT_ID_CMD, length) : std::nullopt;
        if ((feature && feature->contains(char(expected))) || device.takeInputReport().contains(char(expected)))
            return;
        run.wait(100ms);
    }
    throw ackTimeout(phase);
}

void MouseFirmwareUpdate::programFlash(const QByteArray &firmware) {
    Hid::Device &device = controller.device();
    const auto send = [&](const QByteArray &report, const QString &failure) {
        if (device.sendFeatureReport(report))
            return;
        logCallback("❌ " + failure + " (" + device.error() + ")");
        throw reportSendFailed(REPORT_ID_DFU);
    };
    const int size = int(firmware.size()), pageCount = (size + FLASH_PAGE_SIZE - 1) / FLASH_PAGE_SIZE;
    logCallback(QString::asprintf("📄 Programming %d bytes across %d pages, starting at flash address 0x%08X", size,
                                  pageCount, FLASH_WRITE_START_ADDR));
    for (int page = 0; page < pageCount; ++page) {
        const QByteArray chunk = firmware.mid(page * FLASH_PAGE_SIZE, FLASH_PAGE_SIZE);
        send(pageReport(page, chunk),
             QString::asprintf("Page %d/%d write failed at flash address 0x%08X", page, pageCount, addressOf(page)));
        readPageStatus(page, pageCount);
        if (const int written = page + 1; written % pagesPerLine == 0 || written == pageCount)
            logCallback(QString::asprintf("📄 Page %d/%d written (chunkSize=%d, addr=0x%08X)", written, pageCount,
                                          int(chunk.size()), addressOf(page)));
        run.wait(20ms);
    }
    logCallback(QString("✅ Programming complete: %1/%1 bytes written across %2 pages").arg(size).arg(pageCount));

    const QString address = QString::asprintf("0x%08X", addressOf(pageCount));
    send(terminatorReport(pageCount), "End-of-programming terminator packet failed at addr " + address);
    logCallback("✅ End-of-programming terminator sent at addr " + address);
    readPageStatus(pageCount, pageCount);
    run.wait(170ms);
}

// The controller goes on only after it has been asked for its status, whatever that is. The page after the last one is
// the terminator.
void MouseFirmwareUpdate::readPageStatus(int page, int pageCount) {
    for (int read = 0; read < statusReads; ++read) {
        if (const auto status = controller.device().featureReport(REPORT_ID_STATUS, 2)) {
            const QString bytes = status->toHex(' ').toUpper();
            if (page == pageCount)
                logCallback("📟 Terminator status read: " + bytes);
            else if (page % pagesPerLine == 0)
                logCallback(QString("📟 Page %1/%2 status read: %3").arg(page).arg(pageCount).arg(bytes));
            return;
        }
        run.wait(5ms);
    }
    logCallback(QString::asprintf("⚠️ Feature Report 6 status read did not succeed after %d attempts (page %d) — "
                                  "proceeding anyway, unconfirmed",
                                  statusReads, page));
}
