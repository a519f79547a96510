#pragma once

#include "Views/ScreenTest.h"

#include <QJsonArray>
#include <QJsonDocument>

// Marie's home screen is shown, and a device is connected.
class SettingsScreenTest : public ScreenTest {
protected:
    explicit SettingsScreenTest(const QVariantMap &settings = {}) : ScreenTest(settings) { startAtHome(); }

    // The messages since the last call, each as its type and the keys that are true in it, in alphabetical order.
    QStringList sent() {
        QStringList messages;
        for (const QByteArray &line : sentLines()) {
            const QJsonObject message = QJsonDocument::fromJson(line).object();
            QStringList keys = trueKeys({}, message);
            keys.sort();
            messages += (QStringList(message["dataType"].toString()) + keys).join(' ');
        }
        return messages;
    }

    QByteArrayList sentLines() {
        settle();
        QByteArrayList lines = device.takeWritten().split('\n');
        lines.removeIf([](const QByteArray &line) { return !line.contains(R"("method":"create")"); });
        return lines;
    }

    // The columns that are 1, in alphabetical order.
    static QString on(const QVariantMap &shown) { return shown.keys(1).join(' '); }
    static QString on(const Found<Settings> &stored) {
        QStringList columns = stored.value_or(Settings()).keys(1);
        columns.sort();
        return columns.join(' ');
    }

    // Columns that aren't named are 0.
    static void store(auto &table, const Settings &settings) {
        ASSERT_TRUE(table.change(1, [&](Settings &row) { row = settings; }));
    }

    // While `work` is done, the table can be neither read nor written.
    void without(const QByteArray &table, const std::function<void()> &work) {
        ASSERT_TRUE(db.run("ALTER TABLE " + table + " RENAME TO Away;"));
        work();
        ASSERT_TRUE(db.run("ALTER TABLE Away RENAME TO " + table + ";"));
    }

    void refuse(const QByteArray &what) {
        ASSERT_TRUE(db.run("CREATE TRIGGER Refusal BEFORE " + what + " BEGIN SELECT RAISE(ABORT, 'no'); END;"));
    }

private:
    static QStringList trueKeys(const QString &key, const QJsonValue &value) {
        QStringList keys;
        if (value == true)
            keys += key;
        for (const QJsonValue &element : value.toArray())
            keys += trueKeys(key, element);
        for (const QString &member : value.toObject().keys())
            keys += trueKeys(member, value[member]);
        return keys;
    }
};
