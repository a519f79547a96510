#pragma once

#include <QJsonObject>
#include <QList>

// The settings and pictures that the device holds for its users: what the program has sent it last.
struct DeviceMemory {
    struct Picture {
        QJsonObject header; // as it travels under `imageFileData`
        QByteArray bytes;

        friend bool operator==(const Picture &, const Picture &) = default;
    };

    // A file of JSON lines, one for each `dataType`, which are kept as they stand. A picture's line has its header
    // under `imageFileData` and its bytes, in base64, under `imageBytes`. Without the file the memory is empty.
    void load(const QString &path);
    bool save(const QString &path) const;

    bool isEmpty() const { return messages.isEmpty() && !isInStep; }

    // Keeps the settings that the program has sent, from its first list of users on. Other messages are not kept.
    void store(const QJsonObject &message);
    void store(const Picture &picture);

    QList<QByteArray> messages;
    QList<Picture> pictures;
    bool isInStep = false; // with every computer, whatever the computer says of itself

    friend bool operator==(const DeviceMemory &, const DeviceMemory &) = default;

private:
    void forgetUsersBut(const QJsonArray &users);
    void forgetPicturesBut(const QJsonArray &headers);
};
