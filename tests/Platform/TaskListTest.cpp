#include "Platform/Programs/TaskList.h"
#include "Platform/Programs/GLibMemory.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>

namespace {

QVariantList ask(const QString &service, const QString &path, const QString &interface, const char *method,
                 const QVariant &argument) {
    const QString evolution = "org.gnome.evolution.dataserver.";
    auto question = QDBusMessage::createMethodCall(evolution + service, path, evolution + interface, method);
    return QDBusConnection::sessionBus().call(question << argument).arguments();
}

qsizetype tasksOn(const QString &list) {
    const QVariantList place =
        ask("Calendar8", "/org/gnome/evolution/dataserver/CalendarFactory", "CalendarFactory", "OpenTaskList", list);
    return ask("Calendar8", place.value(0).toString(), "Calendar", "GetObjectList", "#t")
        .value(0)
        .toStringList()
        .size();
}

} // namespace

TEST(TaskList, IsTheDefaultOneOrElseTheBuiltInOne) {
    using Sources = QMap<QString, QString>;
    qDBusRegisterMetaType<Sources>();
    const Sources lists = {{"chores", "[Data Source]\nDisplayName=Chores\nEnabled=true\nParent=local-stub\n"
                                      "[Task List]\nBackendName=local\n"},
                           {"read-only", "[Data Source]\nDisplayName=Published\nEnabled=true\nParent=webcal-stub\n"
                                         "[Task List]\nBackendName=webcal\n"
                                         "[Authentication]\nHost=127.0.0.1\nPort=9\nMethod=none\n"
                                         "[WebDAV Backend]\nResourcePath=/tasks.ics\n"}};
    ask("Sources5", "/org/gnome/evolution/dataserver/SourceManager", "SourceManager", "CreateSources",
        QVariant::fromValue(lists));

    const FromGLib<GSettings> settings(g_settings_new("org.gnome.Evolution.DefaultSources"));
    const auto list = TaskList::create();
    for (const char *chosen : {"chores", "deleted", "read-only", ""}) {
        g_settings_set_string(settings.get(), "default-task-list", chosen);
        std::optional<QString> error;
        list->add({{"Tea", QDate(2031, 5, 6), QTime(9, 26)}}, [&](const QString &answer) { error = answer; });
        ASSERT_TRUE(waitUntil([&] { return error.has_value(); }));
        EXPECT_EQ(*error, "") << chosen;
    }
    EXPECT_EQ(tasksOn("chores"), 1);
    EXPECT_EQ(tasksOn("system-task-list"), 3);
}
