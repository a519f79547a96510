#pragma once

#include <QString>

// Where the program keeps things. No path ends in a separator; the folders exist when the function returns.
namespace Places {

// Everything that the program keeps: the database, pictures, preferences, models, downloads, the debug log.
QString dataFolder();

// The pictures of the users' wallpapers and application icons.
QString imageFolder();

// A file that was installed along with the program, such as a speech model; empty when there is none.
QString installedFile(const QString &name);

} // namespace Places
