/*
 * Turns a JSON message into a sorted list of texts, each a path and a value, so that two messages
 * can be compared without regard to the order of their lists. factsOf() takes the lists and
 * objects at the top, collect() descends through them, and on the way subjectOf() names the
 * entries of lists while isIncidental() drops fields that may differ. differences() then compares
 * two such lists.
 */
#include "Facts.h"

#include <QJsonArray>

namespace {

// Fields that may differ between the two sides: each writes its own, or learns them in another way.
const QStringList incidental = {"layoutForeignKey", "deviceId", "isDpiSettingsEnable", "deviceList"};

// Types are lost on purpose or not, but surely here: the number 1 and the text "1" give the same
// fact.
QString textOf(const QJsonValue &value) { return value.toVariant().toString(); }

// Cells come before all else: an entry with "layoutId":[3,4] is called "3+4", whatever application
// lies there. Otherwise the ids are joined in the fixed order of the keys below, so user 1 with
// application 222 is "1,222". An entry without any of these, such as a plain number, goes by its
// index.
QString subjectOf(const QJsonValue &entry, qsizetype number) {
    if (entry["layoutId"].isArray()) {
        QStringList cells;
        for (const QJsonValue &cell : entry["layoutId"].toArray())
            cells += textOf(cell);
        return cells.join('+');
    }
    QStringList subjects;
    for (const char *key : {"userId", "applicationId", "appId", "rapidId"})
        if (!entry[key].isUndefined())
            subjects += textOf(entry[key]);
    if (subjects.isEmpty() && !entry["name"].isUndefined()) // a profile, a macro
        subjects += textOf(entry["id"]);
    return subjects.isEmpty() ? QString::number(number) : subjects.join(',');
}

// An id is dropped only from entries that look like rows of a table; that of a profile or a macro
// stays a fact.
bool isIncidental(const QString &key, const QJsonObject &entry) {
    const bool isRow = entry.contains("applicationId") || entry.contains("layoutId") || entry.contains("position") ||
                       entry.contains("layouts");
    return incidental.contains(key) || (isRow && key == "id");
}

// A null leaves no fact, and neither does an empty list or object, so these equal a missing field.
void collect(const QString &path, const QJsonValue &value, QStringList &facts) {
    if (value.isObject()) {
        const QJsonObject object = value.toObject();
        for (auto member = object.begin(); member != object.end(); ++member)
            if (!isIncidental(member.key(), object))
                collect(path + '/' + member.key(), *member, facts);
    } else if (value.isArray()) {
        const QJsonArray list = value.toArray();
        for (qsizetype number = 0; number < list.size(); ++number)
            collect(path + '/' + subjectOf(list[number], number), list[number], facts);
    } else if (!value.isNull()) {
        facts += path + '=' + textOf(value);
    }
}

} // namespace

QStringList factsOf(const QJsonObject &message) {
    QStringList facts;
    for (auto member = message.begin(); member != message.end(); ++member)
        if (member->isArray() || member->isObject())
            collect(textOf(message["dataType"]) + '/' + member.key(), *member, facts);
    facts.sort();
    // Entries with the same subject and value merge into one fact, so a repeated entry doesn't
    // show up as a difference.
    facts.removeDuplicates();
    return facts;
}

QStringList differences(const QStringList &left, const QStringList &right) {
    QStringList all;
    for (const QString &fact : left)
        if (!right.contains(fact))
            all += "- " + fact;
    for (const QString &fact : right)
        if (!left.contains(fact))
            all += "+ " + fact;
    return all;
}
