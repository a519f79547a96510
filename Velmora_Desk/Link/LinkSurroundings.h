#pragma once

#include "Link/AudioReceiver.h"
#include "Platform/Files/ImageFolder.h"

#include <QString>

#include <functional>

// What the link needs of the program above it. All of this outlives the link.
struct LinkSurroundings {
    // Handles a line that is not for the link itself. On the receive queue, before the next byte is looked at.
    std::function<void(const QByteArray &line)> processReceivedMessage;
    // Keeps a picture from the device in the image folder, and says whether it has. On the receive queue.
    std::function<bool(const QByteArray &bytes, const QString &fileName)> storeImage = [](const QByteArray &bytes,
                                                                                          const QString &fileName) {
        return saveImageToSoftwareFolder(bytes, fileName).has_value();
    };
    // The device can take messages, or no longer. On the main thread.
    std::function<void(bool isActive)> setReceiverActive;
    // While a package is on its way, other messages had better wait. On the link's queue.
    std::function<void(bool isUnderWay)> setTransferActive;
    // Whether any profile knows the device with this identity. On the main thread.
    std::function<bool(const QString &identity)> isKnownDevice;
    // Whether a device that is plugged in may be connected without being asked to. On the main thread.
    std::function<bool()> mayConnectByItself;
    // Takes the device's recordings.
    AudioReceiver &audio;
};
