/*
 * Keeps a list of the USB and Bluetooth mice by reading the system's device folders again whenever
 * `dev/input` changes, and signals only when the list differs.
 */
#include "Platform/Input/MacHIDMouseWatcher.h"

#include "Base/Files.h"
#include "Base/Log.h"

#include <QDir>

void MacHIDMouseWatcher::start() {
    // A second `start` doesn't connect twice.
    connect(&watcher, &QFileSystemWatcher::directoryChanged, this, &MacHIDMouseWatcher::read, Qt::UniqueConnection);
    watcher.addPath(root + "dev/input");
    logLine("Started mouse watcher");
    // Mice that are already connected cause no change in the folder, so they are read once here.
    read();
}

void MacHIDMouseWatcher::read() {
    const QString folder = root + "sys/class/input/";
    QList<HIDDevice> found;
    for (const QString &entry : QDir(folder).entryList({"mouse*"})) {
        const QString device = folder + entry + "/device/";
        const QByteArray connection = contentOf(device + "id/bustype").trimmed();
        // The IDs below are hexadecimal text: "00ff" becomes 255, and unreadable text 0.
        if (connection == "0003" || connection == "0005") // USB or Bluetooth
            found += {entry, contentOf(device + "name").trimmed(),
                      contentOf(device + "id/vendor").trimmed().toUShort(nullptr, 16),
                      contentOf(device + "id/product").trimmed().toUShort(nullptr, 16)};
    }
    if (found == mice)
        return;
    mice = found;
    Q_EMIT connectedMiceChanged();
}
