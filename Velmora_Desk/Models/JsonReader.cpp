#include "Models/JsonReader.h"

bool JsonReader::read(JsonValue json, QUuid &value) {
    QString text;
    if (!json.read(text))
        return false;
    value = QUuid::fromString(text);
    return text.size() == 36 && (!value.isNull() || text == QUuid().toString(QUuid::WithoutBraces));
}
