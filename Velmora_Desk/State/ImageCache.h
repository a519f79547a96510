#pragma once

#include "State/Published.h"

#include <QUrl>

// Finds the pictures of the image folder, each as it is now. QML itself keeps what it has read. Main thread only.
class ImageCache : public QObject {
    Q_OBJECT
    // Raised when pictures have been replaced or removed.
    PUBLISHED(int, revision, 0)

public:
    // The address of the picture of that name; empty when there is none. For a new revision QML reads the file again.
    Q_INVOKABLE QUrl source(const QString &fileName, int revision) const;
    // The icon that a user's application has on the device.
    static QUrl appIcon(qint64 userId, qint64 appId);
};
