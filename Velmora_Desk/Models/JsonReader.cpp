#include "Models/JsonReader.h"

#include <QJsonDocument>

bool JsonReader::read(const QJsonValue &json, bool &value) {
    value = json.toBool();
    return json.isBool();
}

bool JsonReader::read(const QJsonValue &json, qint64 &value) {
    value = json.toInteger();
    return value == json.toInteger(1); // else this was the default, as it is no whole number
}

bool JsonReader::read(const QJsonValue &json, double &value) {
    value = json.toDouble();
    return json.isDouble();
}

bool JsonReader::read(const QJsonValue &json, QString &value) {
    value = json.toString();
    return json.isString();
}

bool JsonReader::read(const QJsonValue &json, QUuid &value) {
    const QString text = json.toString();
    value = QUuid::fromString(text);
    return text.size() == 36 && (!value.isNull() || text == QUuid().toString(QUuid::WithoutBraces));
}

QJsonValue parseJson(const QByteArray &text, QString *error) {
    QJsonParseError outcome;
    const QJsonDocument document = QJsonDocument::fromJson(text, &outcome);
    if (document.isNull()) {
        if (error)
            *error = outcome.errorString();
        return QJsonValue::Undefined;
    }
    return document.isArray() ? QJsonValue(document.array()) : QJsonValue(document.object());
}
