#include "Input/DeviceNumber.h"

#include <charconv>
#include <cmath>

std::optional<double> deviceNumber(QStringView text) {
    constexpr double most = 100'000;
    const QByteArray digits = text.mid(text.startsWith(u'+')).toUtf8();
    double number = 0;
    const auto [end, error] = std::from_chars(digits.begin(), digits.end(), number);
    const bool isNumber = error == std::errc() && end == digits.end() && std::abs(number) <= most;
    return isNumber ? std::optional(number) : std::nullopt;
}
