#pragma once

#include <QString>

#include <stop_token>

// Unpacks a zip or tar archive into a folder that is empty, and returns what went wrong, if anything. An entry or a
// link that leads out of the folder is an error; what macOS adds to its archives is left out. Not on the main thread.
QString unpackArchive(const QString &archive, const QString &folder, std::stop_token stop = {});

// Whether this is a zip archive that holds an entry of that name.
bool isInArchive(const QString &name, const QString &archive);
