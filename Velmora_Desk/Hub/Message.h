#pragma once

#include "Base/Log.h"
#include "Models/Record.h"

#include <QMetaType>

// A line from the device, parsed once. Its handler reads its record from here.
struct Message {
    QByteArray line;
    QJsonObject json; // the line, parsed
    QString dataType;

    // The whole message as its envelope record.
    template <RecordType T>
    std::optional<T> as() const {
        return readJson<T>(json, nullptr);
    }

    // The same. When it can't be read, the console says what was wrong, after `complaint`.
    template <RecordType T>
    std::optional<T> read(const QByteArray &complaint) const {
        QString error;
        auto record = readJson<T>(json, &error);
        if (!record)
            logLine(complaint, error);
        return record;
    }
    template <RecordType T>
    std::optional<T> read() const {
        return read<T>(QByteArray("#####-----DataCentralManager----") + QMetaType::fromType<T>().name() + "---Error: ");
    }
};
