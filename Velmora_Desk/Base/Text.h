#pragma once

#include <QStringList>
#include <QUuid>

// A name as people compare names: without surrounding white space, upper and lower case and accents.
QString foldedName(const QString &name);

// Whether `name` stays in the folder that it is put behind. Ask before a name from outside becomes part of a path.
bool isPlainFileName(const QString &name);

// The characters of a text as people count them, each with its accents.
QStringList charactersOf(const QString &text);

// An id as it is stored and sent: 36 characters, in upper case.
QByteArray uuidText(const QUuid &id);
