#pragma once

#include "Models/Record.h"

// A line from the device, parsed once. Its handler reads its record from here.
struct Message {
    QByteArray line;
    QJsonObject object;
    QString dataType;

    // The whole message as its envelope record; `error`, if given, then says what was wrong.
    template <RecordType T>
    std::optional<T> as(QString *error = nullptr) const {
        return fromObject<T>(object, error);
    }
};
