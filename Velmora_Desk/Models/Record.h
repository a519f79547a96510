#pragma once

#include "Models/JsonReader.h"
#include "Models/JsonWriter.h"
#include "Models/RecordFields.h"

// A record is its field list:
//
//     struct MouseClickData {
//         qint64 userId = 0;
//         PrimaryMouseClick primaryMouseClick;
//         RECORD(MouseClickData, userId, primaryMouseClick)
//     };
//
// Each field travels under its own name; fields that are not listed do not travel. Where a field departs from that:
//
//     KEY("keyboardTypeing", keyboardTyping)   it travels under another key
//     OR_DEFAULT(pinToDrawer)                  when its key is missing or null, it keeps the value that it begins with
//     OR_NULL(id)                              an optional field that is written as null when absent, and must be there
//                                              when read
//
// Any other field must be there with a value of exactly its type, else the whole record fails; only a std::optional may
// be missing or null, and is left out when absent. Keys that a record does not know are ignored.

// The record as one compact line, without a line feed. "/" is written "\/", unless `slashes` says otherwise.
template <RecordType T>
QByteArray toLine(const T &record, Slashes slashes = Slashes::Escaped) {
    return writeJson(record, slashes);
}

// The record in a line of text. On failure `error`, if given, names the field that failed, never its value.
template <RecordType T>
std::optional<T> fromLine(const QByteArray &line, QString *error = nullptr) {
    return readJsonText<T>(line, error);
}

// A list as the text of one database column: a JSON array.
template <class T>
QByteArray toColumn(const QList<T> &list) {
    return writeJson(list, Slashes::Escaped);
}

// The list in such a text; none when any element fails.
template <class T>
std::optional<QList<T>> fromColumn(const QByteArray &text) {
    return readJsonText<QList<T>>(text, nullptr);
}

// Records that can be compared can be keys of a hash.
template <RecordType T>
requires std::equality_comparable<T> size_t qHash(const T &record) {
    return T::withFields([&](const auto &...fields) { return qHashMulti(0, record.*fields.member...); });
}
