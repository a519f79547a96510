#pragma once

#include "ViewModels/ScreenServices.h"

#include <QVariantMap>

inline const char *onOrOff(bool on) { return on ? "ON" : "OFF"; }

// What the person has changed could not be stored, whatever the reason. They are told as of a file that fails.
inline void tellRefusal(const ScreenServices &services) { services.tables.db.faultListeners.notify(); }

// The current user's row of a table of settings, as a screen shows it. Main thread only.
template <class Table>
class ShownSettings {
public:
    using Rule = std::function<void(Settings &)>;

    // `shown` gets the values by column, for QML. The device gets the messages of `dataTypes` after a change. `tidy`
    // corrects what has been read; the table itself is corrected with the next change.
    ShownSettings(
        Table &table, const ScreenServices &services, QProperty<QVariantMap> &shown, const QByteArrayList &dataTypes,
        Rule tidy = [](Settings &) {})
        : table(table), services(services), shown(shown), dataTypes(dataTypes), tidy(std::move(tidy)) {}

    // The settings as they are shown.
    const Settings &values() const { return settings; }

    // Makes the row if there is none.
    void makeRow() {
        if (const std::optional<UserModel> user = services.constants.currentUser(); user && user->id)
            table.ensureRow(*user->id, user->name);
    }

    // Shows the row as it is stored. One that can't be read leaves what is shown.
    void load() {
        const std::optional<qint64> user = services.constants.currentUserId();
        if (Found<Settings> stored = user ? table.fetchSettings(*user) : Found<Settings>()) {
            tidy(*stored);
            show(*stored);
        }
    }

    // The person has set `column`, and `rule` makes the others follow, in the row as it is stored now. True when that
    // has worked. Without a user only the control that was touched moves.
    bool change(
        const QString &column, qint64 value, const Rule &rule = [](Settings &) {}) {
        const std::optional<qint64> user = services.constants.currentUserId();
        std::optional<Settings> next;
        const auto store = [&] {
            next = table.change(*user, [&](Settings &row) {
                tidy(row);
                row[column] = value;
                rule(row);
            });
            return next && services.settingsPush.changed(dataTypes, *user);
        };
        const bool isStored = user && services.tables.db.transaction(store);
        if (!user) {
            next = settings;
            next->insert(column, value);
        }
        if (isStored || !user)
            show(*next);
        else
            tellRefusal(services);
        return isStored;
    }

private:
    void show(const Settings &next) {
        settings = next;
        QVariantMap byColumn;
        for (const auto &[column, value] : next.asKeyValueRange())
            byColumn.insert(column, value);
        shown = byColumn;
    }

    Table &table;
    const ScreenServices &services;
    QProperty<QVariantMap> &shown;
    const QByteArrayList dataTypes;
    const Rule tidy;
    Settings settings;
};
