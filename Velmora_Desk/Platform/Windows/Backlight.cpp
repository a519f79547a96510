#include "Platform/Windows/Backlight.h"

#include "Base/Files.h"
#include "Platform/DBus.h"

#include <QDir>
#include <QFile>

#include <cmath>

namespace {

constexpr int patience = 300; // ms, for an answer of the login service

QByteArray read(const QString &path) { return contentOf(path).trimmed(); }

// The kernel may know several ways to the same display. This is the order in which it wants them used.
QString bestDevice(const QString &folder) {
    const auto devices = QDir(folder).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot);
    for (const char *type : {"firmware", "platform", "raw"})
        for (const QFileInfo &device : devices)
            if (read(device.filePath() + "/type") == type)
                return device.filePath();
    return {};
}

// Only the administrator may write the file; the login service does it for the person at the display.
bool askLoginService(const QString &device, uint level) {
    QDBusMessage wish = QDBusMessage::createMethodCall("org.freedesktop.login1", "/org/freedesktop/login1/session/auto",
                                                       "org.freedesktop.login1.Session", "SetBrightness");
    wish << "backlight" << QFileInfo(device).fileName() << level;
    return DBus::call(QDBusConnection::systemBus(), wish, patience).type() == QDBusMessage::ReplyMessage;
}

} // namespace

Backlight::Backlight(const QString &folder) : device(bestDevice(folder)) {
    // The file by which the kernel tells of a change, whoever made it.
    watcher.addPath(device + "/actual_brightness");
    QObject::connect(&watcher, &QFileSystemWatcher::fileChanged, &watcher, [this] { changes.notify(); });
}

float Backlight::brightness() const {
    const float brightest = read(device + "/max_brightness").toFloat();
    return brightest > 0 ? read(device + "/brightness").toFloat() / brightest : 0;
}

std::error_code Backlight::setBrightness(float brightness) {
    if (device.isEmpty())
        return std::make_error_code(std::errc::no_such_device);
    const uint level = std::lround(brightness * read(device + "/max_brightness").toFloat());
    if (askLoginService(device, level))
        return {};
    QFile file(device + "/brightness");
    if (file.open(QFile::WriteOnly | QFile::Unbuffered) && file.write(QByteArray::number(level)) > 0)
        return {};
    return std::make_error_code(std::errc::permission_denied);
}
