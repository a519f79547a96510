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
    using Json = QJsonValueConstRef; // a value where it lies in its document

    bool read(Json json, bool &value);
    bool read(Json json, qint64 &value);
    bool read(Json json, double &value);
    bool read(Json json, QString &value);
    bool read(Json json, QUuid &value);

    template <class T>
    bool read(Json json, std::optional<T> &value) {
        return read(json, value.emplace());
    }

    template <class T>
    bool read(Json json, QList<T> &list) {
        return json.isArray() && read(json.toArray(), list);
    }

    template <RecordType T>
    bool read(Json json, T &record) {
        return json.isObject() && read(json.toObject(), record);
    }

    template <class T>
    bool read(const QJsonArray &array, QList<T> &list) {
        list.clear();
        list.reserve(array.size());
        for (const Json element : array) {
            if (!read(element, list.emplaceBack())) {
                failedAt.prepend(u'[' + QString::number(list.size() - 1) + u']');
                return false;
            }
        }
        return true;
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
        constexpr bool isOptional = requires(Value value) { value.has_value(); };
        const auto json = object.constFind(field.key);
        if (json == object.constEnd() || json->isNull()) {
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
    const QJsonArray whole = {document.isArray() ? QJsonValue(document.array()) : QJsonValue(document.object())};
    return readJson<T>(*whole.begin(), error);
}
