#pragma once

#include "Views/RapidTasks/Editor/RapidTaskScreen.h"
#include "Views/RapidTasks/List/RapidTaskListScreen.h"
#include "Views/ScreenTest.h"

// A person at home whose profile has the six default tasks.
class RapidTasksTest : public ScreenTest {
protected:
    RapidTasksTest() { startAtHome(); }

    qint64 userId() const { return *constants.currentUserId(); }

    qint64 store(const QString &name, qint64 tag, const QList<RapidActionSequenceModel> &actions) {
        QList<SelectedAction> rows;
        for (const RapidActionSequenceModel &action : actions)
            rows += SelectedAction{.action = action};
        return *tables.rapidTasks.insertRapidTask({.userId = userId(), .rapidTask = name, .categoryId = tag}, rows);
    }
    // As if the person had never had any.
    void forgetTasks() {
        tables.rapidTasks.dropTables();
        tables.rapidTasks.createTables();
        tables.rapidTasks.forgetOwners();
    }
    static RapidActionSequenceModel step(QLatin1StringView section, const QString &value) {
        return {.ActionType = section, .ActionName = value, .ActionShortcut = value};
    }

    // Opens the list, and waits until it is loaded and everything that follows from that is sent.
    RapidTaskListScreen &openList() {
        auto &list = openMenu<RapidTaskListScreen>("Rapid Tasks");
        stayConnected(1s);
        device.takeWritten();
        return list;
    }
    template <class T>
    T *shown() {
        return dynamic_cast<T *>(sideMenu.selectedView());
    }

    // The messages of one kind that the device has got; all others are forgotten.
    template <class Model>
    QList<Model> take(const QByteArray &dataType) {
        QList<Model> messages;
        for (const QByteArray &line : device.takeWritten().split('\n')) {
            if (line.contains(dataType))
                messages += fromLine<Model>(line).value();
        }
        return messages;
    }
    // How many tasks each "RapidData" has held.
    QList<qsizetype> takeSentCounts() {
        QList<qsizetype> counts;
        for (const auto &message : take<RapidDataSyncModel>("RapidData"))
            counts += std::ranges::count_if(message.rapidData, [](const RapidData &each) {
                return !each.rapidDetails.isEmpty(); // of a user without tasks
            });
        return counts;
    }

    static QStringList namesIn(const EntryList &list) {
        QStringList names;
        for (const QVariantMap &entry : list.all())
            names += entry["name"].toString();
        return names;
    }

    void refuse(const QByteArray &statement) {
        ASSERT_TRUE(db.run("CREATE TRIGGER refuse BEFORE " + statement + " BEGIN SELECT RAISE(ABORT, 'no'); END;"));
    }
    void makeStepsUnreadable() { ASSERT_TRUE(db.run("ALTER TABLE actions RENAME TO away;")); }
    void makeStepsReadable() { ASSERT_TRUE(db.run("ALTER TABLE away RENAME TO actions;")); }
};
