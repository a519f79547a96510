#pragma once

#include <QString>

// An empty folder among the program's data, so on the disk and out of the reach of other users. It is gone with the
// object; what a crash has left goes when it is made the next time.
class WorkFolder {
public:
    // Throws `UpdateError`.
    explicit WorkFolder(const QString &name);
    WorkFolder(const WorkFolder &) = delete;
    ~WorkFolder();

    QString file(const QString &name) const { return path + '/' + name; }

    const QString path;
};

// Leaves an empty folder at `path`, whatever was there. Throws `UpdateError`.
void makeEmptyFolder(const QString &path);
