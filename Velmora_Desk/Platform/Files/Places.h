#pragma once

#include <QString>

// Where the program keeps things. No path ends in a separator; the folders exist when the function returns.
namespace Places {

// Everything that the program keeps: the database, pictures, preferences, models, downloads, the debug log. Only its
// owner can read it.
QString dataFolder();
// Makes it anew if somebody has deleted it.
inline void restoreDataFolder() { dataFolder(); }

// The pictures of the users' wallpapers and application icons.
QString imageFolder();

// The person's own settings; the file need not exist.
QString settingsFile();

// A file that was installed along with the program, such as a speech model: the one in its bundle, else one in a
// data folder. Empty when there is none.
QString installedFile(const QString &name);

} // namespace Places
