#pragma once

#include "Models/RecordFields.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QList>
#include <QUuid>

#include <optional>

// Reads JSON values strictly: each must have exactly the form that its type is written in. Returns false at the first
// that has not, and then knows the way to it.
class JsonReader {
public:
    bool read(const QJsonValue &json, bool &value);
    bool read(const QJsonValue &json, qint64 &value);
    bool read(const QJsonValue &json, double &value);
    bool read(const QJsonValue &json, QString &value);
    bool read(const QJsonValue &json, QUuid &value);

    template <class T>
    bool read(const QJsonValue &json, QList<T> &list) {
        if (!json.isArray())
            return false;
        const QJsonArray array = json.toArray();
        list.clear();
        list.reserve(array.size());
        for (const QJsonValue element : array) {
            if (!read(element, list.emplaceBack())) {
                failedAt.prepend(u'[' + QString::number(list.size() - 1) + u']');
                return false;
            }
        }
        return true;
    }

    template <RecordType T>
    bool read(const QJsonValue &json, T &record) {
        return json.isObject() && read(json.toObject(), record);
    }

    template <RecordType T>
    bool read(const QJsonObject &object, T &record) {
        return std::apply([&](const auto &...fields) { return (readField(object, record, fields) && ...); },
                          T::recordFields());
    }

    // Such as "users[1].deviceList".
    QString path() const { return failedAt.startsWith(u'.') ? failedAt.sliced(1) : failedAt; }

private:
    template <class T, class Value>
    bool readField(const QJsonObject &object, T &record, const Records::Field<T, Value> &field) {
        const QJsonValue json = object.value(field.key);
        if (readMember(json, record.*field.member, field.rule))
            return true;
        failedAt.prepend(u'.' + QString(field.key));
        return false;
    }

    template <class Value>
    bool readMember(const QJsonValue &json, Value &value, Records::Rule rule) {
        if constexpr (requires { value.has_value(); }) {
            if (rule != Records::Rule::OrNull && (json.isNull() || json.isUndefined())) {
                value.reset();
                return true;
            }
            return read(json, value.emplace());
        } else {
            return (rule == Records::Rule::OrDefault && (json.isNull() || json.isUndefined())) || read(json, value);
        }
    }

    QString failedAt;
};

template <class T>
std::optional<T> readJson(const auto &json, QString *error) {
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
    QJsonParseError parseError;
    const QJsonDocument document = QJsonDocument::fromJson(text, &parseError);
    if (parseError.error != QJsonParseError::NoError) {
        if (error)
            *error = parseError.errorString();
        return std::nullopt;
    }
    return readJson<T>(document.isArray() ? QJsonValue(document.array()) : QJsonValue(document.object()), error);
}
