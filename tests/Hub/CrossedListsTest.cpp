#include "Hub/CrossedLists.h"

#include <gtest/gtest.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

using State = CrossedLists::State;

// Each with its number: "Greet:3".
QByteArray tasks(const QByteArrayList &names) {
    QByteArrayList list;
    for (const QByteArray &name : names)
        list += R"({"rapidId":)" + name.split(':').value(1) + R"(,"rapidName":")" + name.split(':').value(0) +
                R"(","rapidCategoryId":1,"rapidActions":[]})";
    return R"({"method":"create","dataType":"RapidData","rapidData":[{"userId":7,"rapidDetails":[)" + list.join(',') +
           "]}]}";
}

// A widget stands on its cells: "Audio:1,2".
QByteArray home(const QByteArrayList &widgets) {
    QByteArrayList list;
    for (const QByteArray &widget : widgets)
        list += R"({"id":)" + QByteArray::number(list.size() + widgets.size()) + R"(,"layoutId":[)" +
                widget.split(':').value(1) + R"(],"widgetType":"widget","widgetName":")" + widget.split(':').value(0) +
                R"(","applications":[]})";
    return R"({"method":"create","dataType":"PersonalizeData","personalizeModel":[{"userId":7,"layouts":[)" +
           list.join(',') + "]}]}";
}

QByteArray settings(const char *tap, const char *left, const char *right) {
    return QByteArray(R"({"method":"create","dataType":"MixedData","mixedData":[{"userId":7,"tap":TAP,)"
                      R"("primaryMouseClick":{"leftClick":LEFT,"rightClick":RIGHT}}]})")
        .replace("TAP", tap)
        .replace("LEFT", left)
        .replace("RIGHT", right);
}

QByteArray users(const QByteArrayList &names) {
    QByteArrayList list;
    for (const QByteArray &name : names)
        list += R"({"id":)" + QByteArray::number(list.size() + 1) + R"(,"name":")" + QByteArray(name).remove(0, 1) +
                R"(","isDefaultUser":)" + (name.startsWith('*') ? "true" : "false") + R"(,"deviceList":[]})";
    return R"({"method":"create","dataType":"UserData","users":[)" + list.join(',') + "]}";
}

// The order of entries and the ids of rows don't count.
QString contentOf(const QJsonValue &value) {
    QStringList parts;
    if (value.isObject()) {
        for (const QJsonObject object = value.toObject(); const QString &key : object.keys())
            if (key != "id")
                parts += key + '=' + contentOf(object[key]);
    } else if (value.isArray()) {
        for (const QJsonValue &entry : value.toArray())
            parts += contentOf(entry);
        parts.sort();
    } else {
        parts += value.toVariant().toString();
    }
    return '(' + parts.join(' ') + ')';
}
QString contentOf(const QByteArray &message) {
    return contentOf(QJsonValue(QJsonDocument::fromJson(message).object()));
}

} // namespace

TEST(CrossedListsTest, KeepWhatBothSidesHaveChanged) {
    const struct {
        const char *about;
        QByteArray before, ours, theirs, both;
    } cases[] = {
        {"one deletes, one adds", tasks({"A:1", "B:2"}), tasks({"B:2"}), tasks({"A:1", "B:2", "C:3"}),
         tasks({"B:2", "C:3"})},
        {"both add under one number", tasks({"A:1"}), tasks({"A:1", "B:2"}), tasks({"A:1", "C:2"}),
         tasks({"A:1", "C:2", "B:0"})},
        {"both rename the same", tasks({"A:1"}), tasks({"B:1"}), tasks({"C:1"}), tasks({"C:1"})},
        {"both delete the last", tasks({"A:1"}), tasks({}), tasks({}), tasks({})},
        {"both put a widget on one cell", home({"A:1"}), home({"A:1", "B:2"}), home({"A:1", "C:2"}),
         home({"A:1", "C:2", "B:3"})},
        {"a tall widget has to move", home({}), home({"B:3,4,7,8"}), home({"C:4,8"}), home({"C:4,8", "B:1,2,5,6"})},
        {"no place is left", home({"A:1,2,3,4,5,6,7,8,9,10,11,12,13,14,15"}),
         home({"A:1,2,3,4,5,6,7,8,9,10,11,12,13,14,15", "B:16"}),
         home({"A:1,2,3,4,5,6,7,8,9,10,11,12,13,14,15", "C:16"}),
         home({"A:1,2,3,4,5,6,7,8,9,10,11,12,13,14,15", "C:16"})},
        {"two switches of one record", settings("false", "true", "false"), settings("true", "true", "false"),
         settings("false", "false", "true"), settings("true", "false", "true")},
        {"two users are chosen", users({"*A", " B", " C"}), users({" A", "*B", " C"}), users({" A", " B", "*C"}),
         users({" A", " B", "*C"})},
        {"one renames, one chooses", users({"*A", " B"}), users({"*X", " B"}), users({" A", "*B"}),
         users({" X", "*B"})},
    };
    for (const auto &[about, before, ours, theirs, both] : cases) {
        CrossedLists lists;
        lists.settle({before});
        lists.send({ours});
        const auto [message, isNews] = lists.receive({ours}, theirs);
        EXPECT_EQ(contentOf(message), contentOf(both)) << about;
        EXPECT_EQ(isNews, both != theirs || ours != both) << about;
    }
}

// Both sides send a list only when something has been changed, or they would send them to and fro.
TEST(CrossedListsTest, FollowTheDeviceThatHasTakenInWhatItWasSent) {
    const QByteArray none = settings("false", "true", "false"), tap = settings("true", "true", "false"),
                     tapAndRight = settings("true", "false", "true"), right = settings("false", "false", "true");
    CrossedLists lists;
    const auto receive = [&](const QByteArray &ours, const QByteArray &theirs) {
        const auto [message, isNews] = lists.receive({ours}, theirs);
        EXPECT_EQ(message, theirs);
        lists.note({theirs});
        return isNews;
    };
    lists.settle({none});
    lists.send({tap});
    EXPECT_FALSE(receive(tap, none)) << "switched back over there";
    EXPECT_FALSE(receive(none, right));

    lists.settle({none});
    lists.send({tap});
    lists.send({tap});
    EXPECT_TRUE(receive(tap, none)) << "what it has switched back may still be undone by the second";

    lists.settle({none});
    lists.send({tap});
    lists.send({tapAndRight});
    receive(tapAndRight, tap); // it takes back the second of two changes

    lists.settle({R"({"method":"create","dataType":"MixedData","mixedData":[]})"});
    lists.send({tap});
    lists.send({none});
    receive(none, tap); // the state before both is less different than the one that it has changed

    lists.settle({none});
    lists.send({tap});
    EXPECT_FALSE(receive(tap, tap)) << "it only says what it has got";
}
