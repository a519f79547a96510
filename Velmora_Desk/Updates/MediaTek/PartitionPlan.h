#pragma once

#include "Updates/UpdateRun.h"

// What is to be written to the device and erased on it, by a MediaTek firmware package.
struct PartitionPlan {
    struct Entry {
        QString partition;
        QString file;
        qint64 size = 0;
    };

    QList<Entry> queue;       // to be written, in this order
    QStringList eraseTargets; // to be erased afterwards
    QString preloader;        // its file; empty when the package has none

    QStringList partitions() const;
    QStringList files() const;
};

// The folder of an unpacked package that holds its images; empty when there is none.
QString findFirmwareFolder(const QString &unpacked);

// Made of the folder's scatter file, or else of the names of its images. Throws `UpdateError` for a name that would
// lead out of the folder, or that the flashing tool would take for something else.
PartitionPlan buildPartitionPlan(const QString &folder, const LogCallback &logCallback);

// Puts a raw image in `rawFolder` in the place of each sparse one, unless it is there already. Throws `UpdateError`.
void expandSparseImages(PartitionPlan &plan, const QString &rawFolder, const LogCallback &logCallback,
                        std::stop_token stop = {});

// Whether a preloader is made to be written to the boot partitions as it is.
bool hasEmmcBootHeader(const QString &path);
