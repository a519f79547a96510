#pragma once

#include <QByteArrayList>
#include <QHash>
#include <QJsonObject>
#include <QMap>

// How two lists of a message are put together, by the name under which each travels.
struct ListRules {
    struct List {
        QStringList identity{"userId"}; // what tells its entries apart
        bool isNumbered = false;        // whoever adds an entry gives it the next number, and both may do so at once
        QString oneEach;                // entries of this list inside may come together, or each in an entry of its own
        QString onlyOne;                // one entry has this switch on
        QString place;                  // where an entry lies, and no other one
    };
    QHash<QString, List> lists; // those that have not just one entry for each user

    // Whoever changes something in one of these has changed all of it: the order counts, or one switch turns off
    // another.
    QStringList wholes;

    // Each side writes these for itself: they don't tell whether anybody has changed anything.
    QStringList incidental;
};

// The device and this computer change the same lists, and each sends its whole list. If two of them cross on the cable,
// each lacks what the other side has changed. So they are put together.
class CrossedLists {
public:
    explicit CrossedLists(const ListRules &rules) : rules(rules) {}

    // What messages of this kind say together, as one message that can be compared: the order of entries and the ids of
    // rows are always the same.
    QJsonObject contentOf(const QByteArrayList &messages) const;

    // In how many things two of them differ.
    int differences(const QJsonObject &one, const QJsonObject &other) const { return differences({}, one, other); }

    // `ours` and `theirs` have both been made from `before`. Of two changes of the same thing, theirs counts.
    QJsonObject merge(const QJsonObject &before, const QJsonObject &ours, const QJsonObject &theirs) const {
        return merge({}, before, ours, theirs).toObject();
    }

private:
    // The members of an object, or the entries of a list by what tells them apart.
    using Parts = QMap<QString, QJsonValue>;

    bool hasParts(const QString &name, const QJsonValue &value) const;
    Parts partsOf(const QString &name, const QJsonValue &value) const;
    QJsonValue comparable(const QString &name, const QJsonValue &value) const;
    int differences(const QString &name, const QJsonValue &one, const QJsonValue &other) const;
    QJsonValue merge(const QString &name, const QJsonValue &before, const QJsonValue &ours,
                     const QJsonValue &theirs) const;

    const ListRules &rules;
};
