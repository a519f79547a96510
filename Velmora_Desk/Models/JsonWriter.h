#pragma once

#include "Models/RecordFields.h"

#include <QByteArray>
#include <QList>
#include <QString>
#include <QUuid>
#include <QVarLengthArray>

#include <charconv>
#include <optional>

enum class Slashes { Escaped, Plain };

// Appends compact JSON text to a line.
class JsonWriter {
public:
    explicit JsonWriter(Slashes slashes) : slashes(slashes) {}

    QByteArray text() const { return QByteArray(line.constData(), line.size()); }

    void write(bool value) { append(value ? QByteArrayView("true") : QByteArrayView("false")); }
    void write(const QString &text);
    void write(const QUuid &id);

    // Fractions in their shortest form that reads back as the same value.
    template <class Number>
    requires std::is_arithmetic_v<Number>
    void write(Number value) {
        char text[40];
        append({text, std::to_chars(text, text + sizeof text, value).ptr});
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
        T::withFields([&](const auto &...fields) { (writeField(record, fields), ...); });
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
                append("null");
        } else {
            writeKey(field.key);
            write(value);
        }
        line += ',';
    }

    void writeKey(QLatin1StringView key) {
        line += '"';
        append(key);
        append("\":");
    }

    void append(QByteArrayView part) { line.append(part.data(), part.size()); }

    // Ends a list or object: its last comma makes way for the bracket.
    void close(char bracket) {
        if (line.back() == ',')
            line.back() = bracket;
        else
            line += bracket;
    }

    QVarLengthArray<char, 1024> line; // most messages fit
    const Slashes slashes;
};

template <class T>
QByteArray writeJson(const T &value, Slashes slashes) {
    JsonWriter writer(slashes);
    writer.write(value);
    return writer.text();
}
