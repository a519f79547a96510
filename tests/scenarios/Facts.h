#pragma once

#include <QJsonObject>
#include <QStringList>

// What a message about settings says, one text for each value, whatever the order of its lists and the ids of rows:
//
//     GyroscopeData/gyroscopeData/1/gyroScopeSettings/gameMode=true
//
// Entries of a list go by what they are about (a user, an application, a task, a place), the others by their number.
QStringList factsOf(const QJsonObject &message);

// Those that the first has and the second lacks, and the other way round, for the story of a test.
QStringList differences(const QStringList &left, const QStringList &right);
