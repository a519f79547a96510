#include "State/EntryList.h"

#include <gtest/gtest.h>

TEST(EntryList, TellsOnlyOfWhatHasChanged) {
    EntryList list;
    QString told;
    const auto tell = [&](char sign) {
        return [&told, sign](const QModelIndex &, int first, int last) {
            told += QString("%1%2..%3 ").arg(sign).arg(first).arg(last);
        };
    };
    QObject::connect(&list, &EntryList::rowsInserted, tell('+'));
    QObject::connect(&list, &EntryList::rowsRemoved, tell('-'));
    QObject::connect(&list, &EntryList::dataChanged,
                     [&](const QModelIndex &at) { told += QString("~%1 ").arg(at.row()); });

    for (const auto &[letters, news] : {std::pair<QString, QString>{"abcd", "+0..3 "},
                                        {"abcd", ""},
                                        {"acd", "-1..1 "},
                                        {"acxyd", "+2..3 "},
                                        {"caxyd", "~0 ~1 "},
                                        {"zd", "-1..3 ~0 "},
                                        {"", "-0..1 "}}) {
        told.clear();
        list.set(letters, [](QChar letter) { return QVariantMap{{"letter", letter}}; });
        EXPECT_EQ(told, news) << letters.toStdString();
        QString shown;
        for (int row = 0; row < list.rowCount(); ++row)
            shown += list.data(list.index(row), Qt::UserRole).toMap()["letter"].toChar();
        EXPECT_EQ(shown, letters);
    }
}

TEST(EntryList, KnowsAnEntryThatHasChangedByItsId) {
    EntryList list;
    list.set({{{"id", 1}, {"name", "Marie"}}, {{"id", 2}, {"name", "Paul"}}});
    QList<int> removed;
    QObject::connect(&list, &EntryList::rowsRemoved, [&](const QModelIndex &, int row) { removed += row; });
    list.set({{{"id", 2}, {"name", "Paul"}, {"isCurrent", true}}});
    EXPECT_EQ(removed, QList({0}));
    EXPECT_TRUE(list.all().first()["isCurrent"].toBool());
}
