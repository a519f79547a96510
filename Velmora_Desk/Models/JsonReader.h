#pragma once

#include "Models/JsonText.h"
#include "Models/RecordFields.h"

#include <QUuid>

// Reads JSON values strictly: each must have exactly the form that its type is written in. Returns false at the first
// that has not, and then knows the way to it.
class JsonReader {
public:
    template <class T>
    bool read(JsonValue json, T &value) {
        return json.read(value);
    }

    bool read(JsonValue json, QUuid &value);

    template <class T>
    bool read(JsonValue json, std::optional<T> &value) {
        return read(json, value.emplace());
    }

    template <class T>
    bool read(JsonValue json, QList<T> &list) {
        list.clear();
        for (const JsonValue element : json.elements()) {
            if (!read(element, list.emplaceBack())) {
                failedAt.prepend(u'[' + QString::number(list.size() - 1) + u']');
                return false;
            }
        }
        return json.isArray();
    }

    template <RecordType T>
    bool read(JsonValue json, T &record) {
        return json.isObject() &&
               T::withFields([&](const auto &...fields) { return (readField(json, record, fields) && ...); });
    }

    // Such as "users[1].deviceList".
    QString path() const { return failedAt.startsWith(u'.') ? failedAt.sliced(1) : failedAt; }

private:
    template <class T, class Value>
    bool readField(JsonValue object, T &record, const Records::Field<T, Value> &field) {
        constexpr bool isOptional = requires(Value value) { value.has_value(); };
        const auto json = object.member(field.key);
        if (!json || json->isNull()) {
            if (field.rule == (isOptional ? Records::Rule::Plain : Records::Rule::OrDefault))
                return true;
        } else if (read(*json, record.*field.member)) {
            return true;
        }
        failedAt.prepend(u'.' + QString(field.key));
        return false;
    }

    QString failedAt;
};

template <class T>
std::optional<T> readJson(JsonValue json, QString *error) {
    JsonReader reader;
    std::optional<T> value(std::in_place);
    if (!reader.read(json, *value)) {
        if (error)
            *error = "missing or of another type: " + reader.path();
        value.reset();
    }
    return value;
}

template <class T>
std::optional<T> readJsonText(const QByteArray &text, QString *error) {
    const auto json = JsonText::parse(text, error);
    return json ? readJson<T>(json->root(), error) : std::nullopt;
}
