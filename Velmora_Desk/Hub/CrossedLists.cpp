#include "Hub/CrossedLists.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QSet>

#include <algorithm>
#include <climits>

namespace {

constexpr qsizetype mostOnTheWay = 16; // a slider changes its setting many times in a row

// A message is compared as a tree of objects. In it, a list has its entries under what tells them apart, and their
// order under this key, if it matters.
const QString orderKey;
const QString orderedList = "shortCuts";

// What entries are about. They may have an id as well: that of a row, which is new whenever they are stored.
const QStringList subjects = {"userId",     "applicationId", "appId",      "keyCode",     "rapidId",
                              "widgetType", "widgetName",    "macAddress", "availablePcs"};
// Other entries are known by their own id.
const QStringList ids = {"id", "type", "deviceID"};

// Switches of which one turns off another. Whoever changes one has chosen for all of them.
const QSet<QString> choices = {"displayOffSettings", "colorFilterTypes",      "primaryMouseClick", "topLeftCornerSwipe",
                               "hyperKeyData",       "bottomLeftCornerSwipe", "gyroScopeSettings"};

QString identity(const QJsonObject &entry, const QStringList &keys) {
    QStringList values;
    for (const QString &key : keys)
        if (entry.contains(key))
            values += entry[key].toVariant().toString();
    return values.join(' ');
}

QJsonValue merge(const QString &name, const QJsonValue &before, const QJsonValue &ours, const QJsonValue &theirs);

QJsonValue toTree(const QString &name, const QJsonValue &value) {
    QJsonObject tree;
    if (value.isObject()) {
        const QJsonObject object = value.toObject();
        for (auto member = object.begin(); member != object.end(); ++member)
            tree[member.key()] = toTree(member.key(), *member);
        return tree;
    }
    QJsonArray order;
    for (const QJsonValue &each : value.toArray()) {
        QJsonObject entry = toTree({}, each).toObject();
        if (name == "layouts")
            entry.remove("userId"); // not always there: the home screen that they are on says it, too
        QString known = identity(entry, subjects);
        if (known.isEmpty()) {
            known = identity(entry, ids);
        } else {
            entry["id"] = 0;
            entry.remove("layoutForeignKey");
        }
        if (known.isEmpty())
            return value;                   // numbers, or the steps of a task: they only make sense together
        if (entry.contains("rapidDetails")) // a user's tasks may come in one entry, or in one each
            entry = merge({}, {}, tree.value(known), entry).toObject();
        while (!entry.contains("rapidDetails") && tree.contains(known))
            known += " again";
        tree[known] = entry;
        if (name == orderedList)
            order += known;
    }
    if (!value.isArray())
        return value;
    tree[orderKey] = order;
    return tree;
}

QJsonValue fromTree(const QJsonValue &value) {
    if (!value.isObject())
        return value;
    QJsonObject tree = value.toObject();
    for (QJsonValueRef member : tree)
        member = fromTree(member);
    if (!tree.contains(orderKey))
        return tree;
    QJsonArray list;
    for (const QJsonValue &name : tree.take(orderKey).toArray())
        if (const QJsonValue entry = tree.take(name.toString()); !entry.isUndefined())
            list += entry;
    for (const QJsonValue &entry : std::as_const(tree))
        list += entry;
    return list;
}

QJsonValue treeOf(const CrossedLists::State &state) {
    QJsonValue tree;
    for (const QByteArray &message : state)
        tree = merge({}, {}, tree, toTree({}, QJsonDocument::fromJson(message).object()));
    return tree;
}

QStringList namesIn(const QJsonValue &one, const QJsonValue &other) {
    QStringList names = one.toObject().keys() + other.toObject().keys();
    names.removeDuplicates();
    return names;
}

// What comes or goes weighs less than what changes: two tasks that have been given the same number are not one task
// with another name.
int distance(const QString &name, const QJsonValue &one, const QJsonValue &other) {
    if (one == other)
        return 0;
    if (!one.isObject() || !other.isObject() || choices.contains(name))
        return one.isUndefined() || other.isUndefined() ? 1 : 2;
    int all = 0;
    for (const QString &member : namesIn(one, other))
        if (member != orderKey)
            all += distance(member, one[member], other[member]);
    return std::max(all, 1); // else it is the order
}

// A place of the same shape on the home grid of 4 × 4 cells, which are numbered from 1, row by row.
QJsonArray freePlace(const QList<int> &cells, const QSet<int> &taken) {
    const int first = std::ranges::min(cells);
    for (int start = 1; start <= 16; ++start) {
        QJsonArray place;
        for (const int cell : cells) {
            const int column = (start - 1) % 4 + (cell - 1) % 4 - (first - 1) % 4, moved = start + cell - first;
            if (column < 4 && moved <= 16 && !taken.contains(moved))
                place += moved;
        }
        if (place.size() == cells.size())
            return place;
    }
    return {};
}

QList<int> cellsOf(const QJsonValue &widget) {
    QList<int> cells;
    for (const QJsonValue &cell : widget["layoutId"].toArray())
        cells += cell.toInt();
    return cells;
}

// The device's widgets stay where they are. Ours move to a free place, or give way if there is none.
void makeRoom(QJsonObject &widgets, const QJsonValue &theirs) {
    QSet<int> taken;
    const auto take = [&](const QJsonValue &widget) {
        for (const int cell : cellsOf(widget))
            taken += cell;
    };
    QStringList ours;
    for (const QString &name : widgets.keys())
        if (widgets.value(name)["layoutId"] == theirs[name]["layoutId"])
            take(widgets.value(name));
        else
            ours += name;
    for (const QString &name : std::as_const(ours)) {
        QJsonObject widget = widgets[name].toObject();
        const QList<int> cells = cellsOf(widget);
        if (std::ranges::any_of(cells, [&](int cell) { return taken.contains(cell); })) {
            widget["layoutId"] = freePlace(cells, taken);
            widgets[name] = widget;
        }
        if (cellsOf(widget).isEmpty())
            widgets.remove(name);
        take(widget);
    }
}

// Only one can be the current one.
void keepCurrentUser(QJsonObject &users, const QJsonValue &theirs) {
    QStringList current;
    for (const QString &name : users.keys())
        if (users.value(name)["isDefaultUser"].toBool())
            current += name;
    if (current.size() == 1)
        return;
    for (const QString &name : users.keys())
        if (name != orderKey) {
            QJsonObject user = users[name].toObject();
            user["isDefaultUser"] = theirs[name]["isDefaultUser"].toBool();
            users[name] = user;
        }
}

// What both have made of what they had before. Without a value, there was or is nothing of that name.
QJsonValue merge(const QString &name, const QJsonValue &before, const QJsonValue &ours, const QJsonValue &theirs) {
    if (theirs == before)
        return ours;
    if (ours == before || !ours.isObject() || !theirs.isObject() || choices.contains(name))
        return theirs;
    QJsonObject both;
    for (const QString &member : namesIn(ours, theirs)) {
        QJsonValue mine = ours[member];
        const bool isNewOnBothSides = before[member].isUndefined() && mine.isObject() && theirs[member].isObject();
        if (name == "rapidDetails" && isNewOnBothSides && mine != theirs[member]) {
            QJsonObject task = mine.toObject();
            task["rapidId"] = 0; // it will be given a free one
            both[member + " here"] = task;
            mine = {QJsonValue::Undefined};
        }
        both.insert(member, merge(member, before[member], mine, theirs[member]));
    }
    if (name == "layouts")
        makeRoom(both, theirs);
    if (name == "users")
        keepCurrentUser(both, theirs);
    return both;
}

} // namespace

void CrossedLists::settle(const State &state) {
    had = state;
    onTheWay.clear();
}

void CrossedLists::settle() {
    if (!onTheWay.isEmpty())
        settle(State(onTheWay.constLast()));
}

void CrossedLists::send(const State &state) {
    onTheWay += state;
    if (onTheWay.size() > mostOnTheWay)
        onTheWay.removeFirst();
}

CrossedLists::Merged CrossedLists::receive(const State &ours, const QByteArray &theirs, bool isWhole) {
    // The list was made from the state that differs least, the latest of several. If the device has changed something,
    // it was not made from the same one if another came after that.
    const QJsonValue other = treeOf({theirs});
    QJsonValue before = other;
    int least = INT_MAX;
    bool isCertain = true;
    qsizetype taken = 0;
    for (qsizetype number = had.isEmpty() ? 1 : 0; number <= onTheWay.size(); ++number) {
        const QJsonValue state = treeOf(number == 0 ? had : onTheWay[number - 1]);
        const int difference = distance({}, state, other);
        if (difference > least)
            continue;
        isCertain = difference < least;
        least = difference > 0 || isWhole ? difference : INT_MAX; // it may have gone back to this from a later one
        before = state;
        taken = number;
    }
    if (taken > 0)
        had = State(onTheWay[taken - 1]);
    onTheWay.remove(0, isWhole ? onTheWay.size() : taken);

    const QJsonValue both = merge({}, before, treeOf(ours), other);
    const QJsonValue end = onTheWay.isEmpty() ? other : treeOf(onTheWay.constLast());
    return {both == other ? theirs : QJsonDocument(fromTree(both).toObject()).toJson(QJsonDocument::Compact),
            both != end || (!isCertain && onTheWay.isEmpty())};
}
