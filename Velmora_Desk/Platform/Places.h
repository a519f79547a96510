#pragma once

#include <QString>

// Where the program keeps things. No path ends in a separator; the folders exist when the function returns.
namespace Places {

// Everything that the program keeps: the database, pictures, preferences, models, downloads, the debug log.
QString dataFolder();

// The pictures of the users' wallpapers and application icons.
QString imageFolder();

} // namespace Places
