#pragma once

#include "ViewModels/ScreenServices.h"

#include <QVariantMap>

// Sends settings to the device. `subject` is what the console calls them.
void sendSettings(DataCentralManager &hub, const QByteArray &subject, const RecordType auto &message) {
    const QByteArray text = toLine(message);
    logLine("Sending ", subject, " JSON: ", text);
    hub.sendDataToDevice(text);
}

inline const char *onOrOff(bool on) { return on ? "ON" : "OFF"; }

// The current user's row of a table of settings, as a screen shows it. A change shows only once it is stored, and a row
// that couldn't be read is neither stored nor sent. Main thread only.
template <class Table>
class ShownSettings {
public:
    using Rule = std::function<void(Settings &)>;

    // `shown` gets the values by column, for QML. `tidy` mends what has been read; the table keeps that as it is.
    ShownSettings(
        Table &table, const ScreenServices &services, QProperty<QVariantMap> &shown, Rule tidy = [](Settings &) {})
        : table(table), constants(services.constants), hub(services.hub), shown(shown), tidy(std::move(tidy)) {}

    const Settings &values() const { return settings; }

    // Reads the row, which is made if there is none.
    bool load() {
        owner.reset();
        const std::optional<UserModel> user = constants.currentUser();
        if (!user || !user->id || !table.ensureRow(*user->id, user->name))
            return false;
        Found<Settings> stored = table.fetchSettings(*user->id);
        if (!stored)
            return false;
        owner = user->id;
        tidy(*stored);
        show(*stored);
        return true;
    }

    // The person has set `column`, and `rule` makes the others follow. True when that is stored. Without a user only
    // the control that was touched moves.
    bool change(
        const QString &column, qint64 value, const Rule &rule = [](Settings &) {}) {
        const std::optional<qint64> user = constants.currentUserId();
        if (user && user != owner && !load())
            return false;
        Settings next = settings;
        next[column] = value;
        if (user) {
            rule(next);
            if (!table.storeSettings(*user, next))
                return false;
        }
        show(next);
        return user.has_value();
    }

    // The row, or another state of it, as the device's record; none while it hasn't been read.
    auto record(const Settings &state) const {
        return owner ? std::optional(table.recordOf(*owner, state)) : std::nullopt;
    }

    template <class Message>
    void send(const char *dataType, const Settings &state) const {
        if (const auto one = record(state))
            sendSettings(hub, dataType, Message{"create", dataType, {*one}});
    }
    template <class Message>
    void send(const char *dataType) const {
        send<Message>(dataType, settings);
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
    const AppConstants &constants;
    DataCentralManager &hub;
    QProperty<QVariantMap> &shown;
    const Rule tidy;
    Settings settings;
    std::optional<qint64> owner; // whose row has been read
};
