#include "Hub/CrossedLists.h"

#include "Models/JsonReader.h"

#include <QJsonArray>
#include <QMap>
#include <QSet>

#include <algorithm>

namespace {

// What tells the entries of a list apart. The lists that are not here have one for each user.
const QHash<QString, QStringList> identities = {{"users", {"id"}},
                                                {"shortcuts", {"id"}}, // the macros
                                                {"systemAppDetails", {"id"}},
                                                {"applications", {"applicationId", "appId"}}, // of a user, of a widget
                                                {"layouts", {"widgetType", "widgetName"}},
                                                {"rapidData", {"userId", "rapidId"}},
                                                {"rapidDetails", {"rapidId"}},
                                                {"userAppMacroModel", {"userId", "applicationId", "keyCode", "type"}},
                                                {"appShortcutEnableData", {"userId", "appId"}}};

// Whoever adds to one of these gives the next number, and both may do so at once.
const QHash<QString, QString> numbers = {{"shortcuts", "id"}, {"rapidDetails", "rapidId"}};

// Whoever changes something in one of these has changed all of it: the order counts, or one switch turns off another.
const QSet<QString> wholes = {"shortCuts",          "rapidActions",         "layoutId",
                              "deviceList",         "multiSwitchData",      "colorFilterTypes",
                              "gyroScopeSettings",  "displayOffSettings",   "primaryMouseClick",
                              "topLeftCornerSwipe", "bottomLeftCornerSwipe"};

bool hasParts(const QString &name, const QJsonValue &value) {
    return (value.isObject() || value.isArray()) && !wholes.contains(name);
}

// The members of an object, or the entries of a list by what tells them apart.
using Parts = QMap<QString, QJsonValue>;

// A user's tasks may come in one entry, or in one each.
QJsonArray oneEach(const QJsonArray &users) {
    QJsonArray tasks;
    for (const QJsonValue &user : users)
        for (const QJsonValue &task : user["rapidDetails"].toArray())
            tasks += QJsonObject{
                {"userId", user["userId"]}, {"rapidId", task["rapidId"]}, {"rapidDetails", QJsonArray{task}}};
    return tasks;
}

Parts partsOf(const QString &name, const QJsonValue &value) {
    Parts parts;
    const QJsonObject object = value.toObject();
    for (auto member = object.begin(); member != object.end(); ++member)
        parts.insert(member.key(), *member);
    const QStringList keys = identities.value(name, {"userId"});
    for (const QJsonValue &entry : value.toArray()) {
        QString identity;
        for (const QString &key : keys)
            identity += entry[key].toVariant().toString() + ' ';
        while (parts.contains(identity))
            identity += "again";
        parts.insert(identity, entry);
    }
    return parts;
}

QJsonValue together(const Parts &parts, bool isList) {
    QJsonObject object;
    QJsonArray list;
    for (const auto &[name, part] : parts.asKeyValueRange())
        if (!part.isUndefined())
            isList ? list.append(part) : void(object.insert(name, part));
    return isList ? QJsonValue(list) : object;
}

QJsonValue comparable(const QString &name, const QJsonValue &value) {
    if (!hasParts(name, value))
        return value;
    Parts parts = partsOf(name, name == "rapidData" ? oneEach(value.toArray()) : value);
    for (const auto &[key, part] : parts.asKeyValueRange()) {
        part = comparable(value.isArray() ? QString() : key, part);
        if (value.isArray() && identities.value(name) != QStringList("id")) {
            QJsonObject row = part.toObject();
            row["id"] = 0; // it has a new one whenever it is stored
            row.remove("layoutForeignKey");
            part = row;
        }
    }
    return together(parts, value.isArray());
}

// On a home screen, each cell is for one widget.
bool overlap(const Parts &widgets) {
    QList<int> cells;
    for (const QJsonValue &widget : widgets)
        for (const QJsonValue &cell : widget["layoutId"].toArray())
            cells += cell.toInt();
    return QSet(cells.begin(), cells.end()).size() < cells.size();
}

bool isCurrent(const QJsonValue &user) { return user["isDefaultUser"].toBool(); }

QJsonValue with(const QJsonValue &entry, const QString &key, const QJsonValue &value) {
    QJsonObject changed = entry.toObject();
    changed[key] = value;
    return changed;
}

// Without a value, there is nothing of that name.
QJsonValue merge(const QString &name, const QJsonValue &before, const QJsonValue &ours, const QJsonValue &theirs) {
    if (theirs == before)
        return ours;
    if (ours == before || !hasParts(name, ours) || !hasParts(name, theirs))
        return theirs;

    const Parts had = partsOf(name, before), mine = partsOf(name, ours), others = partsOf(name, theirs);
    const QJsonValue nothing(QJsonValue::Undefined);
    Parts both = mine;
    both.insert(others);
    for (const auto &[key, part] : both.asKeyValueRange())
        part = merge(theirs.isArray() ? QString() : key, had.value(key, nothing), mine.value(key, nothing),
                     others.value(key, nothing));

    if (const QString number = numbers.value(name); !number.isEmpty())
        for (const auto &[key, part] : mine.asKeyValueRange())
            if (!had.contains(key) && part != both[key]) // theirs is another one: ours will get a free number
                both[key + "here"] = with(part, number, -part[number].toInteger());
    if (name == "users" && std::ranges::count_if(both, isCurrent) != 1)
        for (const auto &[key, user] : both.asKeyValueRange())
            if (user.isObject())
                user = with(user, "isDefaultUser", isCurrent(others.value(key)));
    return name == "layouts" && overlap(both) ? theirs : together(both, theirs.isArray());
}

} // namespace

QJsonObject contentOf(const QByteArrayList &messages) {
    QJsonValue content(QJsonValue::Undefined);
    for (const QByteArray &message : messages)
        content =
            merge({}, QJsonValue::Undefined, content, comparable({}, with(parseJson(message), "method", "create")));
    return content.toObject();
}

QJsonObject mergeLists(const QJsonObject &before, const QJsonObject &ours, const QJsonObject &theirs) {
    return merge({}, before, ours, theirs).toObject();
}
