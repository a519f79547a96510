#pragma once

#include <QTemporaryDir>

// A place for a database file of its own, gone with the object.
struct TestDatabase {
    QTemporaryDir folder;
    QString path = folder.filePath("VelmoraDataBase.db");
};
