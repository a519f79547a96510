#pragma once

#include <QList>
#include <QString>

#include <memory>
#include <optional>

namespace simdjson::dom {
class element;
class parser;
} // namespace simdjson::dom

// A value in a JSON text, which must outlive it. Each `read` gives false when the value is of another kind.
class JsonValue {
public:
    bool isNull() const;
    bool isArray() const;
    bool isObject() const;

    bool read(bool &value) const;
    bool read(qint64 &value) const; // 5e1 is a whole number too
    bool read(double &value) const;
    bool read(QString &value) const;

    // The value under a key of an object; none without it.
    std::optional<JsonValue> member(QLatin1StringView key) const;

    // For a reader that takes what it can use: the same as a T; T() without it, or when it is of another kind.
    template <class T>
    T memberOrDefault(QLatin1StringView key) const {
        T result{};
        const auto value = member(key);
        return value && value->read(result) ? result : T();
    }

    // Those of an array.
    QList<JsonValue> elements() const;

private:
    friend class JsonText;

    JsonValue(const simdjson::dom::element &element);
    simdjson::dom::element element() const;

    // The library's own value: its header takes seconds to compile, and messages are read everywhere.
    const void *document;
    size_t position;
};

// A parsed JSON text. Copies share it.
class JsonText {
public:
    // None when the text is not valid; `error`, if given, then says why.
    static std::optional<JsonText> parse(const QByteArray &text, QString *error = nullptr);

    JsonValue root() const;

private:
    std::shared_ptr<simdjson::dom::parser> parser;
};
