#pragma once

#include <QString>

// A name as people compare names: without surrounding white space, upper and lower case and accents.
QString foldedName(const QString &name);
