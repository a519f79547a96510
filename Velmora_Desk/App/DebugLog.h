#pragma once

#include <QString>

// Notes how the program starts, shows and hides itself: with the time in `debug.log`, and on the
// console. The file is only ever added to.
void writeDebugLog(const QString &message);
