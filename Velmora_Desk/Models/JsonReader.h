#pragma once

#include "Models/RecordFields.h"

#include <QJsonArray>
#include <QJsonObject>
#include <QUuid>

// Fills a value from JSON. It must have exactly the value's type: `read` returns false at the first part that has not,
// which `path` then names.
class JsonReader {
public:
    bool read(const QJsonValue &json, bool &value);
    bool read(const QJsonValue &json, qint64 &value); // 5e1 is a whole number too
    bool read(const QJsonValue &json, double &value);
    bool read(const QJsonValue &json, QString &value);
    bool read(const QJsonValue &json, QUuid &value);

    template <class T>
    bool read(const QJsonValue &json, std::optional<T> &value) {
        return read(json, value.emplace());
    }

    template <class T>
    bool read(const QJsonValue &json, QList<T> &list) {
        list.clear();
        const QJsonArray elements = json.toArray();
        for (const QJsonValue element : elements) {
            if (!read(element, list.emplaceBack())) {
                failedAt.prepend(u'[' + QString::number(list.size() - 1) + u']');
                return false;
            }
        }
        return json.isArray();
    }

    template <RecordType T>
    bool read(const QJsonValue &json, T &record) {
        const QJsonObject object = json.toObject();
        return json.isObject() &&
               T::withFields([&](const auto &...fields) { return (readField(object, record, fields) && ...); });
    }

    // Such as "users[1].deviceList".
    QString path() const { return failedAt.startsWith(u'.') ? failedAt.sliced(1) : failedAt; }

private:
    template <class T, class Value>
    bool readField(const QJsonObject &object, T &record, const Records::Field<T, Value> &field) {
        constexpr bool isOptional = requires(Value value) { value.has_value(); };
        const QJsonValue json = object.value(field.key);
        if (json.isUndefined() || json.isNull()) {
            if (field.rule == (isOptional ? Records::Rule::Plain : Records::Rule::OrDefault))
                return true;
        } else if (read(json, record.*field.member)) {
            return true;
        }
        failedAt.prepend(u'.' + QString(field.key));
        return false;
    }

    QString failedAt;
};

template <class T>
std::optional<T> readJson(const QJsonValue &json, QString *error) {
    JsonReader reader;
    std::optional<T> value(std::in_place);
    if (!reader.read(json, *value)) {
        if (error)
            *error = "missing or of another type: " + reader.path();
        value.reset();
    }
    return value;
}

// The object or array that a text holds; undefined when it is not valid, and `error`, if given, then says why.
QJsonValue parseJson(const QByteArray &text, QString *error = nullptr);

template <class T>
std::optional<T> readJsonText(const QByteArray &text, QString *error) {
    const QJsonValue json = parseJson(text, error);
    return json.isUndefined() ? std::nullopt : readJson<T>(json, error);
}
