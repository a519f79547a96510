#pragma once

#include "Hub/DataCentralManager.h"
#include "Models/Images.h"

// The users' pictures: in the image folder, and from there on their way to the device. One that hasn't arrived is due,
// also after a restart, until it has. Usable from any thread.
class DeviceImages : public QObject {
    Q_OBJECT

public:
    enum class Result { NotKept, Due, Arrived };
    using Done = std::function<void(Result)>;
    // Takes a picture for the link, returns at once, and says once, on any queue, whether the device has stored it.
    using FileSender =
        std::function<void(const ImageFileData &header, const QString &file, std::function<void(bool isStored)>)>;

    DeviceImages(DataCentralManager &hub, Queue &main, FileSender sendImageFile)
        : hub(hub), main(main), sendImageFile(std::move(sendImageFile)) {}

    // Puts the picture into the image folder, in place of the one that has its name, and sends it. `done`, on the main
    // thread, hears what has become of it.
    void keepAndSend(const ImageFileData &header, const QByteArray &png, const Done &done);

    bool isDue(const QString &fileName) const;
    // Sends the picture of that name if it is due. Other messages wait meanwhile.
    void sendDue(const QString &fileName, const Done &done);
    void sendAllDue();

    // Empties the image folder, but for those that are due if `keepsDue`.
    static void clear(bool keepsDue);
    // The device will lose its own.
    static void makeAllDue();
    // Deletes the pictures of a user who is no more.
    static void deleteThoseOf(qint64 userId);

    // Tells the device which pictures the user has in the image folder.
    void sendImageAllFileDataFromQbFiles(qint64 userId, const QString &method);

Q_SIGNALS:
    // The device hasn't got a picture that the person gave it, and will get it later.
    void postponed();

private:
    void finish(const Done &done, Result result);

    DataCentralManager &hub;
    Queue &main;
    const FileSender sendImageFile;
};
