#pragma once

#include "Updates/UpdateRun.h"

namespace MouseFirmwareUpdateError {

inline UpdateError reportSendFailed(quint8 id) { return {QString::asprintf("Failed to send Report 0x%02X", id)}; }
inline UpdateError ackTimeout(const QString &phase) { return {"DFU Error during " + phase}; }
inline UpdateError downloadFailed(const QString &reason) { return {"Firmware download failed: " + reason}; }
inline UpdateError deviceNotFound() { return {"Device not found. Please connect the mouse via USB and try again."}; }
inline UpdateError deviceNotOpen() { return {"HID device not open."}; }
inline UpdateError firmwareFileMissing() { return {"Firmware file not found."}; }
inline UpdateError bootloaderCommandMissing() {
    return {
        "The mouse can't be put into its update mode: the setting mouseBootloaderCommand must hold ten hex digits."};
}

} // namespace MouseFirmwareUpdateError
