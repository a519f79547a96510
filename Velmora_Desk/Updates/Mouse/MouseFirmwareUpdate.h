#pragma once

#include "Updates/Mouse/MouseController.h"

// Replaces the firmware of the mouse controller: restarts it into its bootloader, erases it, and writes the image page
// by page. One object serves one run.
class MouseFirmwareUpdate {
public:
    // `bootloaderCommand`: the five bytes, in hex, that make the running firmware restart into the bootloader.
    MouseFirmwareUpdate(UpdateRun &run, const QString &bootloaderCommand, StatusCallback statusCallback,
                        LogCallback logCallback);

    bool runUpdate();

    static bool isBootloaderCommand(const QString &text);

    // Where the image is kept until the mouse has it.
    static constexpr auto workFolder = "DownloadedMouseFirmware";

private:
    QByteArray downloadFirmware();
    void performDFU(const QByteArray &firmware);
    void waitForDevice();
    void requireBootloader() const; // throws when there is no way into it
    void jumpToBootloader();
    void waitForReenumeration(quint16 productId, const QString &label);
    bool lookForController(const std::function<bool()> &open);
    void waitForAck(quint8 expected, const QString &phase, int looks);
    void programFlash(const QByteArray &firmware);
    void readPageStatus(int page, int pageCount);

    UpdateRun &run;
    const QString bootloaderCommand;
    const StatusCallback statusCallback;
    const LogCallback logCallback;
    MouseController controller{logCallback};
};
