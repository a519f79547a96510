#pragma once

#include "Hub/DataCentralManager.h"
#include "Models/Images.h"

// The users' pictures on their way to the device. Usable from any thread.
class DeviceImages {
public:
    using Done = std::function<void(bool isStored)>;
    // Takes a picture for the link, returns at once, and calls `done` once, on any queue.
    using FileSender = std::function<void(const ImageFileData &header, const QString &file, Done done)>;

    DeviceImages(DataCentralManager &hub, Queue &main, FileSender sendImageFile)
        : hub(hub), main(main), sendImageFile(std::move(sendImageFile)) {}

    // Other messages wait meanwhile. `done`, on the main thread, hears whether the device has stored the picture.
    void sendImageToDevice(const ImageFileData &header, const QString &file, Done done);

    // Tells the device which pictures the user has in the image folder.
    void sendImageAllFileDataFromQbFiles(qint64 userId, const QString &method);

private:
    DataCentralManager &hub;
    Queue &main;
    const FileSender sendImageFile;
};
