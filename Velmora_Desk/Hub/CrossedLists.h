#pragma once

#include <QByteArrayList>
#include <QJsonObject>

// The device and this computer change the same lists, and each sends its whole list. If two of them cross on the cable,
// each lacks what the other side has changed. So they are put together.

// What messages of one kind say together, as one message that can be compared: the order of entries and the ids of rows
// are always the same.
QJsonObject contentOf(const QByteArrayList &messages);

// `ours` and `theirs` have both been made from `before`. Of two changes of the same thing, theirs counts.
QJsonObject mergeLists(const QJsonObject &before, const QJsonObject &ours, const QJsonObject &theirs);
