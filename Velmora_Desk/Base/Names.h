#pragma once

#include <QString>

// Whether two names may mean the same thing: all words of one stand side by side in the other, as "Zoom" in "zoom.us".
bool areAlike(const QString &left, const QString &right);
