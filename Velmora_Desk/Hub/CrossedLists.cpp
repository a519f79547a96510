/*
 * Takes JSON values apart into parts with keys, works on each part by recursion and puts the parts
 * together again. `partsOf` gives an object's members their own names as keys and a list's entries
 * their identity; `together` is the way back. `comparable`, `differences` and `merge` all descend
 * like this. The name that they pass along selects the rules: a member is looked up under its key,
 * a list entry under an empty name.
 */
#include "Hub/CrossedLists.h"

#include "Models/JsonReader.h"

#include <QJsonArray>
#include <QSet>

#include <algorithm>

namespace {

// Undefined, unlike null, stands for a part that is absent. `together` leaves such parts out, and
// so a deletion survives a merge.
const QJsonValue nothing(QJsonValue::Undefined);

QJsonValue with(const QJsonValue &entry, const QString &key, const QJsonValue &value) {
    QJsonObject changed = entry.toObject();
    changed[key] = value;
    return changed;
}

// An entry with [a, b] inside becomes two entries, with [a] and [b]. The identity comes from the
// inner entry, or else from the outer one; other outer members are lost, and an empty inner list
// yields no entry.
QJsonArray oneEach(const ListRules::List &list, const QJsonArray &entries) {
    QJsonArray all;
    for (const QJsonValue &entry : entries)
        for (const QJsonValue &inner : entry[list.oneEach].toArray()) {
            QJsonObject own{{list.oneEach, QJsonArray{inner}}};
            for (const QString &key : list.identity)
                own[key] = inner[key].isUndefined() ? entry[key] : inner[key];
            all += own;
        }
    return all;
}

QJsonValue together(const QMap<QString, QJsonValue> &parts, bool isList) {
    QJsonObject object;
    QJsonArray list;
    // The map is sorted by key as text, so a list comes out in the order of its identities ("10 "
    // before "2 "), not in that of its arrival.
    for (const auto &[name, part] : parts.asKeyValueRange())
        if (!part.isUndefined())
            isList ? list.append(part) : void(object.insert(name, part));
    return isList ? QJsonValue(list) : object;
}

bool overlap(const QMap<QString, QJsonValue> &entries, const QString &place) {
    QList<int> taken;
    for (const QJsonValue &entry : entries)
        for (const QJsonValue &cell : entry[place].toArray())
            taken += cell.toInt();
    // Cells [1, 2] and [2, 3] make four taken but three different ones: they overlap.
    return QSet(taken.begin(), taken.end()).size() < taken.size();
}

} // namespace

bool CrossedLists::hasParts(const QString &name, const QJsonValue &value) const {
    return (value.isObject() || value.isArray()) && !rules.wholes.contains(name);
}

CrossedLists::Parts CrossedLists::partsOf(const QString &name, const QJsonValue &value) const {
    Parts parts;
    const QJsonObject object = value.toObject();
    for (auto member = object.begin(); member != object.end(); ++member)
        parts.insert(member.key(), *member);
    // A name without rules of its own gets a default `List`, whose entries are told apart by
    // `userId`.
    const QStringList keys = rules.lists.value(name).identity;
    for (const QJsonValue &entry : value.toArray()) {
        QString identity;
        // The space keeps 1 and 23 ("1 23 ") apart from 12 and 3 ("12 3 ").
        for (const QString &key : keys)
            identity += entry[key].toVariant().toString() + ' ';
        // Entries with the same identity are all kept: the second "5 " becomes "5 again". Across
        // two lists they are paired by their order.
        while (parts.contains(identity))
            identity += "again";
        parts.insert(identity, entry);
    }
    return parts;
}

QJsonValue CrossedLists::comparable(const QString &name, const QJsonValue &value) const {
    if (!hasParts(name, value))
        return value;
    const ListRules::List list = rules.lists.value(name);
    Parts parts = partsOf(name, list.oneEach.isEmpty() ? value : oneEach(list, value.toArray()));
    for (const auto &[key, part] : parts.asKeyValueRange()) {
        part = comparable(value.isArray() ? QString() : key, part);
        // Where `id` alone is the identity, it must stay, or the entries could no longer be told
        // apart.
        if (value.isArray() && list.identity != QStringList("id")) {
            QJsonObject row = part.toObject();
            row["id"] = 0; // it has a new one whenever it is stored
            row.remove("layoutForeignKey");
            part = row;
        }
    }
    return together(parts, value.isArray());
}

// Counts the innermost values that differ. A part that one side lacks counts as one, however much
// is in it, because an absent value has no parts.
int CrossedLists::differences(const QString &name, const QJsonValue &one, const QJsonValue &other) const {
    if (one == other || rules.incidental.contains(name))
        return 0;
    if (!hasParts(name, one) || !hasParts(name, other))
        return 1;
    const Parts some = partsOf(name, one), others = partsOf(name, other);
    Parts all = some;
    all.insert(others);
    int count = 0;
    for (const QString &key : all.keys())
        count += differences(one.isArray() ? QString() : key, some.value(key, nothing), others.value(key, nothing));
    const QString onlyOne = rules.lists.value(name).onlyOne;
    // Moving the switch from one entry to another alters two entries, but it is one change: 2
    // becomes 1.
    const auto isSwitched = [&](const QString &key) { return some.value(key)[onlyOne] != others.value(key)[onlyOne]; };
    return !onlyOne.isEmpty() && std::ranges::count_if(all.keys(), isSwitched) == 2 ? count - 1 : count;
}

// Without a value, there is nothing of that name.
QJsonValue CrossedLists::merge(const QString &name, const QJsonValue &before, const QJsonValue &ours,
                               const QJsonValue &theirs) const {
    // The side that has left a value as it was gives way to the other; this covers additions and
    // deletions, too. With 1 before, 2 here and 3 there, the result is 3.
    if (theirs == before)
        return ours;
    if (ours == before || !hasParts(name, ours) || !hasParts(name, theirs))
        return theirs;

    const Parts had = partsOf(name, before), mine = partsOf(name, ours), others = partsOf(name, theirs);
    Parts both = mine;
    both.insert(others);
    // If they have deleted what we changed, it goes; if we have deleted what they changed, it
    // stays.
    for (const auto &[key, part] : both.asKeyValueRange())
        part = merge(theirs.isArray() ? QString() : key, had.value(key, nothing), mine.value(key, nothing),
                     others.value(key, nothing));

    const ListRules::List list = rules.lists.value(name);
    const QString number = list.identity[0];
    // If both sides have added a number 7, theirs stays under "7 " and ours goes beside it under
    // "7 here", with the number -7. The loop runs over `mine`, since `both` grows meanwhile.
    if (list.isNumbered)
        for (const auto &[key, part] : mine.asKeyValueRange())
            if (!had.contains(key) && part != both[key]) // theirs is another one: ours will get a free number
                both[key + "here"] = with(part, number, -part[number].toInteger());
    const auto isOn = [&](const QJsonValue &entry) { return entry[list.onlyOne].toBool(); };
    // Merged one by one, entries may end with two switches on: we moved it from A to B, they moved
    // it to C. Then their choice holds throughout, and only C is on. Deleted entries are no
    // objects and must not come back through `with`.
    if (!list.onlyOne.isEmpty() && std::ranges::count_if(both, isOn) != 1)
        for (const auto &[key, entry] : both.asKeyValueRange())
            if (entry.isObject())
                entry = with(entry, list.onlyOne, isOn(others.value(key)));
    // If two entries would lie on the same cell, no mixture is possible: their whole list counts,
    // and our changes to it are lost.
    return !list.place.isEmpty() && overlap(both, list.place) ? theirs : together(both, theirs.isArray());
}

QJsonObject CrossedLists::contentOf(const QByteArrayList &messages) const {
    QJsonValue content = nothing;
    // With nothing as the state before, each message adds to the earlier ones, and the later one
    // wins where they disagree. The same method for all lets an update equal a creation.
    for (const QByteArray &message : messages)
        content = merge({}, nothing, content, comparable({}, with(parseJson(message), "method", "create")));
    return content.toObject();
}
