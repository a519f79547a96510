#include "Models/JsonReader.h"

bool JsonReader::read(Json json, bool &value) {
    value = json.toBool();
    return json.isBool();
}

bool JsonReader::read(Json json, qint64 &value) {
    // Anything but a whole number in range gives the fallback, whichever it is.
    value = json.toInteger(0);
    return value != 0 || json.toInteger(1) == 0;
}

bool JsonReader::read(Json json, double &value) {
    value = json.toDouble();
    return json.isDouble();
}

bool JsonReader::read(Json json, QString &value) {
    value = json.toString();
    return json.isString();
}

bool JsonReader::read(Json json, QUuid &value) {
    const QString text = json.toString();
    value = QUuid::fromString(text);
    return text.size() == 36 && (!value.isNull() || text == QUuid().toString(QUuid::WithoutBraces));
}
