#pragma once

#include <QString>

class Queue;
class UpdateRun;

// A folder for what one update needs, among the program's data, so on the disk and out of the reach of other users. It
// begins empty and is gone with the object. Only an unfinished flash keeps it, and begins again with what is in there.
class WorkFolder {
public:
    // Throws `UpdateError`.
    WorkFolder(const UpdateRun &run, const QString &name);
    WorkFolder(const WorkFolder &) = delete;
    ~WorkFolder();

    QString file(const QString &name) const { return path + '/' + name; }

    // Where the folder of this name lies, if it is there.
    static QString pathOf(const QString &name);
    // Removes all work folders. Call it while no update runs. `worker` does the deleting.
    static void removeAll(Queue &worker);

    const QString path;

private:
    const UpdateRun &run;
};

// Leaves an empty folder at `path`, whatever was there. Throws `UpdateError`.
void makeEmptyFolder(const QString &path);
