/*
 * Reads a number from text or JSON and puts both through one range check, so that callers get a
 * number from -100,000 to 100,000 or none.
 */
#include "Input/DeviceNumber.h"

#include <charconv>
#include <cmath>

namespace {

std::optional<double> ifUsable(double number) {
    constexpr double most = 100'000;
    // A NaN fails this comparison, too.
    return std::abs(number) <= most ? std::optional(number) : std::nullopt;
}

} // namespace

std::optional<double> deviceNumber(const QString &text) {
    // from_chars refuses a leading plus, so "+3.5" is read as "3.5".
    const QByteArray digits = text.mid(text.startsWith(u'+')).toUtf8();
    double number = 0;
    const auto [end, error] = std::from_chars(digits.begin(), digits.end(), number);
    return error == std::errc() && end == digits.end() ? ifUsable(number) : std::nullopt;
}

std::optional<double> deviceNumber(const QJsonValue &value) {
    return value.isDouble() ? ifUsable(value.toDouble()) : std::nullopt;
}
