#pragma once

#include "Base/Log.h"
#include "Models/Record.h"

// The text of a list that ships with the program, such as "applicationData"; none, and a console line, without it.
std::optional<QByteArray> readResource(const QString &name);

// Such a list as its record. One wrong entry fails the whole: then none, and a console line.
template <class T>
std::optional<T> loadResourceJSON(const QString &name) {
    const auto text = readResource(name);
    if (!text)
        return std::nullopt;
    QString error;
    auto value = readJsonText<T>(*text, &error);
    if (!value)
        logLine("❌ Error decoding JSON: ", error);
    return value;
}
