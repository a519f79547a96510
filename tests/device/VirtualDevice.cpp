#include "device/VirtualDevice.h"

#include <QJsonDocument>

#include <algorithm>

const UsbDescription VirtualDevice::velmora{.vendor = 0x2207,
                                            .product = 0x0013,
                                            .manufacturer = "Quelbrin",
                                            .name = "Velmora",
                                            .interfaces = {{0xFF, 0x42, 0x81, 0x01}},
                                            .interfaceCount = 1,
                                            .accessoryVersion = 2};

void VirtualDevice::sendLine(const QByteArray &line) {
    const std::lock_guard lock(bus.mutex);
    if (line == "IMAGE_READY")
        streamLength = announced.value("imageLength").toInteger();
    send(line + '\n');
}

bool VirtualDevice::expect(const QByteArray &text, std::chrono::duration<double> longest) {
    std::unique_lock lock(bus.mutex);
    return bus.changed.wait_for(lock, longest, [&] {
        const auto found =
            std::find_if(lines.begin(), lines.end(), [&](const auto &line) { return line.contains(text); });
        if (found == lines.end())
            return false;
        lines.erase(found);
        return true;
    });
}

void VirtualDevice::opened() {
    unread.clear();
    announced = {};
    streamLength = 0;
}

void VirtualDevice::received(const QByteArray &bytes) {
    unread += bytes;
    while (true) {
        const qsizetype length = streamLength > 0 ? streamLength : unread.indexOf('\n') + 1;
        if (length == 0 || unread.size() < length)
            return;
        const QByteArray next = unread.first(length);
        unread.remove(0, length);
        if (streamLength == 0) {
            read(next.chopped(1));
            continue;
        }
        streamLength = 0;
        if (!announced.isEmpty())
            pictureReceived(std::exchange(announced, {}), next);
    }
}

void VirtualDevice::read(const QByteArray &line) {
    lines += line;
    onLine(line);
    bus.changed.notify_all();

    const QJsonObject message = QJsonDocument::fromJson(line).object();
    announced = message["imageFileData"].toObject();
    streamLength = message["apkFileData"]["apkLength"].toInteger();
    lineReceived(line);
}
