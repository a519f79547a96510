#pragma once

#include <QString>

class Queue;
class UpdateRun;

// A folder for what one update needs, among the program's data, so on the disk and out of the reach of other users. It
// begins empty, unless what is in there is `stillNeeded`, and is gone with the object, unless a flash is unfinished.
class WorkFolder {
public:
    // Throws `UpdateError`.
    WorkFolder(const UpdateRun &run, const QString &name, bool stillNeeded = false);
    WorkFolder(const WorkFolder &) = delete;
    ~WorkFolder();

    QString file(const QString &name) const { return path + '/' + name; }

    // Whether a tool is at work there, perhaps since an earlier process of this program.
    static bool isInUse(const QString &name);
    // Removes all work folders. Call it while no update runs. `worker` does the deleting.
    static void removeAll(Queue &worker);

    const QString path;

private:
    static QString pathOf(const QString &name);

    const UpdateRun &run;
};

// Leaves an empty folder at `path`, whatever was there. Throws `UpdateError`.
void makeEmptyFolder(const QString &path);
