#pragma once

#include "Models/RecordFields.h"

#include <QByteArray>
#include <QList>
#include <QString>
#include <QUuid>

#include <charconv>
#include <optional>

enum class Slashes { Escaped, Plain };

// Appends compact JSON text to a line.
class JsonWriter {
public:
    JsonWriter(QByteArray &line, Slashes slashes) : line(line), slashes(slashes) {}

    void write(bool value) { line += value ? "true" : "false"; }
    void write(const QString &text);
    void write(const QUuid &id);

    // Fractions in their shortest form that reads back as the same value.
    template <class Number>
        requires std::is_arithmetic_v<Number>
    void write(Number value) {
        char text[40];
        line.append(text, std::to_chars(text, text + sizeof text, value).ptr - text);
    }

    template <class T>
    void write(const QList<T> &list) {
        line += '[';
        for (const T &element : list) {
            write(element);
            line += ',';
        }
        close(']');
    }

    template <RecordType T>
    void write(const T &record) {
        line += '{';
        std::apply([&](const auto &...fields) { (writeField(record, fields), ...); }, T::recordFields());
        close('}');
    }

private:
    template <class T, class Value>
    void writeField(const T &record, const Records::Field<T, Value> &field) {
        const Value &value = record.*field.member;
        if constexpr (requires { value.has_value(); }) {
            if (!value && field.rule != Records::Rule::OrNull)
                return;
            writeKey(field.key);
            if (value)
                write(*value);
            else
                line += "null";
        } else {
            writeKey(field.key);
            write(value);
        }
        line += ',';
    }

    void writeKey(QLatin1StringView key) {
        line += '"';
        line.append(key.data(), key.size());
        line += "\":";
    }

    // Ends a list or object: its last comma makes way for the bracket.
    void close(char bracket) {
        if (line.back() == ',')
            line.back() = bracket;
        else
            line += bracket;
    }

    QByteArray &line;
    const Slashes slashes;
};

template <class T>
QByteArray writeJson(const T &value, Slashes slashes) {
    QByteArray line;
    line.reserve(256);
    JsonWriter(line, slashes).write(value);
    return line;
}
