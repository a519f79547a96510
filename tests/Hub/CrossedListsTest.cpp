/*
 * Merges two lists that were changed apart from the same earlier one and compares the result with
 * the expected list. Small builders turn short texts into whole messages; the data type in the
 * message then picks the rules, contentOf reads the lists and merge joins them. The loop treats
 * the rows of the table alike, so a new case is a new row.
 */
#include "Hub/StoredMessages.h"

#include <gtest/gtest.h>

#include <QJsonDocument>

namespace {

// Each with its number: "Greet:3".
QByteArray tasks(const QByteArrayList &names) {
    // The number goes in unquoted, so each name needs one: "B:-2" gives the rapidId -2.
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
    // The id depends on the length of the list: A is 1 in home({"A:1"}) but 2 in home({"A:1",
    // "B:2"}). So a widget has to be recognised by something other than its id.
    for (const QByteArray &widget : widgets)
        list += R"({"id":)" + QByteArray::number(list.size() + widgets.size()) + R"(,"layoutId":[)" +
                widget.split(':').value(1) + R"(],"widgetType":"widget","widgetName":")" + widget.split(':').value(0) +
                R"(","applications":[]})";
    return R"({"method":"create","dataType":"PersonalizeData","personalizeModel":[{"userId":7,"layouts":[)" +
           list.join(',') + "]}]}";
}

QByteArray macros(const QByteArrayList &names) {
    QByteArrayList list;
    for (const QByteArray &name : names)
        list += R"({"id":)" + name.split(':').value(1) + R"(,"name":")" + name.split(':').value(0) + R"("})";
    return R"({"method":"create","dataType":"MacrosData","shortcutDataModel":{"shortcuts":[)" + list.join(',') + "]}}";
}

QByteArray settings(const char *tap, const char *left, const char *right) {
    return QByteArray(R"({"method":"create","dataType":"MouseClickData","mouseClickData":[{"userId":7,"tap":TAP,)"
                      R"("primaryMouseClick":{"leftClick":LEFT,"rightClick":RIGHT}}]})")
        .replace("TAP", tap)
        .replace("LEFT", left)
        .replace("RIGHT", right);
}

QByteArray users(const QByteArrayList &names) {
    QByteArrayList list;
    // The first character is a mark, a star for the chosen user and a space for the others, and is
    // cut off the name. The id follows the position, so a renamed user keeps it.
    for (const QByteArray &name : names)
        list += R"({"id":)" + QByteArray::number(list.size() + 1) + R"(,"name":")" + QByteArray(name).remove(0, 1) +
                R"(","isDefaultUser":)" + (name.startsWith('*') ? "true" : "false") + R"(,"deviceList":[]})";
    return R"({"method":"create","dataType":"UserData","users":[)" + list.join(',') + "]}";
}

} // namespace

TEST(CrossedListsTest, KeepWhatBothSidesHaveChanged) {
    // Where both changed the same thing, theirs wins. A deletion on one side holds if the other
    // left the item alone. Two new items under number 2 are both kept by giving ours the number
    // -2, but two widgets can't share a cell, so ours is dropped there. The fields of one record
    // are merged one by one.
    const struct {
        const char *about;
        QByteArray before, ours, theirs, both;
    } cases[] = {
        {"one deletes, one adds", tasks({"A:1", "B:2"}), tasks({"B:2"}), tasks({"A:1", "B:2", "C:3"}),
         tasks({"B:2", "C:3"})},
        {"both add under one number", tasks({"A:1"}), tasks({"A:1", "B:2"}), tasks({"A:1", "C:2"}),
         tasks({"A:1", "C:2", "B:-2"})},
        {"both make a macro", macros({"A:1"}), macros({"A:1", "B:2"}), macros({"A:1", "C:2"}),
         macros({"A:1", "C:2", "B:-2"})},
        {"both rename the same", tasks({"A:1"}), tasks({"B:1"}), tasks({"C:1"}), tasks({"C:1"})},
        {"both delete the last", tasks({"A:1"}), tasks({}), tasks({}), tasks({})},
        {"the last is deleted there, one is made here", tasks({"A:1"}), tasks({"A:1", "B:2"}), tasks({}),
         tasks({"B:2"})},
        {"both put a widget on one cell", home({"A:1"}), home({"A:1", "B:2"}), home({"A:1", "C:2"}),
         home({"A:1", "C:2"})},
        {"both add a widget", home({"A:1"}), home({"A:1", "B:2"}), home({"A:1", "C:3"}), home({"A:1", "B:2", "C:3"})},
        {"two switches of one record", settings("false", "true", "false"), settings("true", "true", "false"),
         settings("false", "false", "true"), settings("true", "false", "true")},
        {"two users are chosen", users({"*A", " B", " C"}), users({" A", "*B", " C"}), users({" A", " B", "*C"}),
         users({" A", " B", "*C"})},
        {"one renames, one chooses", users({"*A", " B"}), users({"*X", " B"}), users({" A", "*B"}),
         users({" X", "*B"})},
    };
    for (const auto &[about, before, ours, theirs, both] : cases) {
        const QByteArray dataType = QJsonDocument::fromJson(ours)["dataType"].toString().toUtf8();
        const CrossedLists lists(StoredMessages::rulesOf(dataType));
        const QByteArray merged =
            QJsonDocument(lists.merge(lists.contentOf({before}), lists.contentOf({ours}), lists.contentOf({theirs})))
                .toJson();
        // The merged lists are written out and read back first, and both sides go through
        // contentOf, so the content counts and not how the message is laid out.
        EXPECT_EQ(lists.contentOf({merged}), lists.contentOf({both})) << about << merged.data();
    }
}
