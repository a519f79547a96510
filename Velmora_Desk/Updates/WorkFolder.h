#pragma once

#include <QString>

class Queue;

// A folder for what an update needs, among the program's data, so on the disk and out of the reach of other users. It
// begins empty, unless what is in there is `stillNeeded`.
class WorkFolder {
public:
    // Throws `UpdateError`.
    explicit WorkFolder(const QString &name, bool stillNeeded = false);

    QString file(const QString &name) const { return path + '/' + name; }

    // The same for a file that is to be kept here. If an earlier try has left one, whatever its name, it is that.
    QString keptFile(const QString &name) const;

    // Puts what is to be written, a file or folder in here, in the place of what an earlier try has left. Throws
    // `UpdateError`.
    void keep(const QString &fresh, const QString &place, const QString &version) const;
    // Of what is kept; empty if it isn't known.
    QString version() const;

    // Whether a tool is at work there, perhaps since an earlier process of this program.
    static bool isInUse(const QString &name);
    // Removes all but this one. Call it while no update runs and no flash of a chip is unfinished. `worker` does the
    // deleting.
    static void removeAllBut(const QString &name, Queue &worker);

    const QString path;

private:
    static QString pathOf(const QString &name);
};

// Leaves an empty folder at `path`, whatever was there. Throws `UpdateError`.
void makeEmptyFolder(const QString &path);
