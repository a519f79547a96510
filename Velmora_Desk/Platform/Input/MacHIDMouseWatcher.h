#pragma once

#include <QFileSystemWatcher>
#include <QObject>

// Follows which mice are connected, by cable or by air. On the main thread.
class MacHIDMouseWatcher : public QObject {
    Q_OBJECT

public:
    struct HIDDevice {
        QString id;
        QString name;
        quint16 vendorID = 0;
        quint16 productID = 0;
        bool operator==(const HIDDevice &) const = default;
    };

    // `root` is where the system's own folders begin.
    explicit MacHIDMouseWatcher(const QString &root = "/") : root(root) {}

    // Until then, no mice are known.
    void start();
    QList<HIDDevice> connectedMice() const { return mice; }

Q_SIGNALS:
    void connectedMiceChanged();

private:
    void read();

    const QString root;
    QFileSystemWatcher watcher;
    QList<HIDDevice> mice;
};
