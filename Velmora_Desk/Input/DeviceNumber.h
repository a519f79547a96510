#pragma once

#include <QJsonValue>

#include <optional>

// The number that a text or value of the device is. None when it is anything else, or too large to mean a movement.
std::optional<double> deviceNumber(const QString &text);
std::optional<double> deviceNumber(const QJsonValue &value);
