#include "Models/JsonText.h"

#include <simdjson.h>

#include <bit>
#include <cmath>

namespace dom = simdjson::dom;

JsonValue::JsonValue(const dom::element &element) { *this = std::bit_cast<JsonValue>(element); }

dom::element JsonValue::element() const { return std::bit_cast<dom::element>(*this); }

bool JsonValue::isNull() const { return element().is_null(); }
bool JsonValue::isArray() const { return element().is_array(); }
bool JsonValue::isObject() const { return element().is_object(); }

bool JsonValue::read(bool &value) const { return element().get(value) == simdjson::SUCCESS; }

bool JsonValue::read(qint64 &value) const {
    if (int64_t whole; element().get(whole) == simdjson::SUCCESS) {
        value = whole;
        return true;
    }
    double number;
    if (!read(number) || number != std::trunc(number) || std::abs(number) >= 0x1p63)
        return false;
    value = qint64(number);
    return true;
}

bool JsonValue::read(double &value) const { return element().get(value) == simdjson::SUCCESS; }

bool JsonValue::read(QString &value) const {
    std::string_view text;
    const bool isText = element().get(text) == simdjson::SUCCESS;
    value = QString::fromUtf8(text);
    return isText;
}

std::optional<JsonValue> JsonValue::member(QLatin1StringView key) const {
    dom::element value;
    if (element().at_key({key.data(), size_t(key.size())}).get(value) != simdjson::SUCCESS)
        return std::nullopt;
    return JsonValue(value);
}

QList<JsonValue> JsonValue::elements() const {
    QList<JsonValue> elements;
    if (dom::array array; element().get(array) == simdjson::SUCCESS) {
        for (const dom::element each : array)
            elements += JsonValue(each);
    }
    return elements;
}

std::optional<JsonText> JsonText::parse(const QByteArray &text, QString *error) {
    std::optional<JsonText> json(std::in_place);
    json->parser = std::make_shared<dom::parser>();
    if (const auto outcome = json->parser->parse(text.constData(), text.size()).error()) {
        if (error)
            *error = simdjson::error_message(outcome);
        json.reset();
    }
    return json;
}

JsonValue JsonText::root() const { return parser->doc.root(); }
