#pragma once

#include <QStringView>

#include <optional>

// The number that a text of the device is. None for any other text, and for numbers too large to mean a movement.
std::optional<double> deviceNumber(QStringView text);
