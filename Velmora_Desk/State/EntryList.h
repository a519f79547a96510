#pragma once

#include <QAbstractListModel>
#include <QVariantMap>

// A list for QML to repeat over; each delegate gets its element as `required property var entry`. When the list is
// replaced, the delegates of what has stayed the same stay too, and with them the scrolling and the keyboard.
class EntryList : public QAbstractListModel {
    Q_OBJECT
    Q_PROPERTY(int count READ rowCount NOTIFY countChanged)

public:
    void set(const QList<QVariantMap> &newEntries);

    // With `describe` making an entry of each value.
    template <class Values, class Describe>
    void set(const Values &values, Describe describe) {
        QList<QVariantMap> described;
        for (const auto &value : values)
            described += describe(value);
        set(described);
    }

    const QList<QVariantMap> &all() const { return entries; }

    int rowCount(const QModelIndex & = {}) const override { return int(entries.size()); }
    QVariant data(const QModelIndex &index, int) const override { return entries.value(index.row()); }
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "entry"}}; }

Q_SIGNALS:
    void countChanged();

private:
    QList<QVariantMap> entries;
};
