#pragma once

#include <QList>
#include <QString>

// What the computer says about itself and its load. A figure that can't be read is 0, empty or left out.
// Usable from any thread; a reading may wait for a disk.
class HostFigures {
public:
    // The system's own figures stand in the folders "proc", "sys" and "usr" of `root`.
    explicit HostFigures(const QString &root = {}) : root(root) {}

    // What all processors together have done since the computer started, in ticks.
    struct ProcessorTime {
        quint64 busy = 0;
        quint64 total = 0;
    };
    ProcessorTime processorTime() const;
    int processorCount() const;
    QString processorName() const;

    // In bytes. All memory that is not available counts as used.
    struct Memory {
        quint64 total = 0;
        quint64 available = 0;
    };
    Memory memory() const;

    QString graphicsName() const;

    // Bytes over all adapters since the computer started; loops, tunnels and bridges don't count.
    struct Network {
        quint64 received = 0;
        quint64 sent = 0;
        QString adapter; // that leads out, or else the first one that has an IPv4 address
    };
    Network network() const;

    // The disks on which a person finds their files, each once. In bytes.
    struct Volume {
        QString path;
        quint64 total = 0;
        quint64 available = 0;
    };
    QList<Volume> volumes() const;

    qint64 uptimeSeconds() const;

private:
    QString modelName(const QByteArray &maker, const QByteArray &model) const;
    QByteArray read(const QString &path) const;

    const QString root;
};
