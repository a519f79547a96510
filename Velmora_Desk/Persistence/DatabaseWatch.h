#pragma once

#include "Persistence/Tables.h"

#include <QObject>

// Sees to the database whenever its file has failed a statement. Main thread only.
class DatabaseWatch : public QObject {
    Q_OBJECT

public:
    DatabaseWatch(Tables &tables, Queue &main);

    // The person begins something, which may fail anew.
    void personActs() { hasComplained = false; }

Q_SIGNALS:
    // Another file is there: an empty one in place of a damaged one, or whatever somebody has put there.
    void renewed();
    // The file is whole but fails, as on a full disk. Said once for each thing that the person does: the program itself
    // goes on trying all day.
    void failing();

private:
    void check();

    Tables &tables;
    qint64 knownFaults = 0;
    bool hasComplained = false;
    const Subscription faults;
};
