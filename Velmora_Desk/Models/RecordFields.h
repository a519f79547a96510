#pragma once

#include <QLatin1StringView>

namespace Records {

enum class Rule { Plain, OrDefault, OrNull };

template <class Owner, class Value>
struct Field {
    QLatin1StringView key;
    Value Owner::*member;
    Rule rule = Rule::Plain;
};

template <class Owner, class Value>
Field(QLatin1StringView, Value Owner::*, Rule = Rule::Plain) -> Field<Owner, Value>;

} // namespace Records

// A type that declares its fields with RECORD.
template <class T>
concept RecordType = requires {
    typename T::Recorded;
};

#ifdef Q_MOC_RUN // it would expand each list for every header that it reads
#define RECORD(...)
#else
// `withFields` calls `use` with all fields. As a template it costs the compiler nothing where a record is only named.
#define RECORD(Type, ...)                                                                                              \
    using Recorded = Type;                                                                                             \
    template <class Use, class Self = Type>                                                                            \
    static auto withFields(Use use) {                                                                                  \
        return use(RECORD_EACH(__VA_ARGS__));                                                                          \
    }
#endif

#define KEY(key, member) (Records::Field{QLatin1StringView(key), &Self::member})
#define OR_DEFAULT(member) (Records::Field{QLatin1StringView(#member), &Self::member, Records::Rule::OrDefault})
#define OR_NULL(member) (Records::Field{QLatin1StringView(#member), &Self::member, Records::Rule::OrNull})

// One field: a bare name becomes a plain field, anything in parentheses is a field already.
#define RECORD_FIELD(field) RECORD_SECOND(RECORD_PROBE field, RECORD_NAME, ~)(field)
#define RECORD_SECOND(...) RECORD_SECOND_(__VA_ARGS__)
#define RECORD_SECOND_(first, second, ...) second
#define RECORD_PROBE(...) ~, RECORD_AS_IS
#define RECORD_AS_IS(field) field
#define RECORD_NAME(field)                                                                                             \
    Records::Field { QLatin1StringView(#field), &Self::field }

// RECORD_FIELD of every argument, separated by commas; for up to some 250 of them.
#define RECORD_EACH(...) __VA_OPT__(RECORD_EXPAND(RECORD_NEXT(__VA_ARGS__)))
#define RECORD_NEXT(field, ...) RECORD_FIELD(field) __VA_OPT__(, RECORD_AGAIN RECORD_PARENS(__VA_ARGS__))
#define RECORD_PARENS ()
#define RECORD_AGAIN() RECORD_NEXT
#define RECORD_EXPAND(...) RECORD_EXPAND1(RECORD_EXPAND1(RECORD_EXPAND1(RECORD_EXPAND1(__VA_ARGS__))))
#define RECORD_EXPAND1(...) RECORD_EXPAND2(RECORD_EXPAND2(RECORD_EXPAND2(RECORD_EXPAND2(__VA_ARGS__))))
#define RECORD_EXPAND2(...) RECORD_EXPAND3(RECORD_EXPAND3(RECORD_EXPAND3(RECORD_EXPAND3(__VA_ARGS__))))
#define RECORD_EXPAND3(...) RECORD_EXPAND4(RECORD_EXPAND4(RECORD_EXPAND4(RECORD_EXPAND4(__VA_ARGS__))))
#define RECORD_EXPAND4(...) __VA_ARGS__
