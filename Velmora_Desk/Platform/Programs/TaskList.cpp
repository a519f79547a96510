/*
 * Adds tasks to a list of Evolution Data Server over the session bus, each written as an iCalendar
 * to-do. Three calls follow one another, each begun by the reply to the one before: the factory
 * names the list's object, that object is opened, and the tasks are created in it. An error at any
 * step ends the chain; the first such end leads to a second try with the built-in list, whose
 * outcome goes to the caller.
 */
#include "Platform/Programs/TaskList.h"

#include "Platform/Programs/GLibMemory.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QRegularExpression>
#include <QUuid>

namespace {

const QString factoryService = "org.gnome.evolution.dataserver.Calendar8";
const QString factoryPath = "/org/gnome/evolution/dataserver/CalendarFactory";
const QString factory = "org.gnome.evolution.dataserver.CalendarFactory";
const QString calendar = "org.gnome.evolution.dataserver.Calendar";
const QString builtInList = "system-task-list";

// Escapes a text for iCalendar, which allows no control characters.
QString escaped(QString text) {
    // The order matters: backslashes are escaped before line ends bring in new ones, and control
    // characters go last, or a lone carriage return would vanish instead of becoming \n. "Milk,
    // eggs" becomes "Milk\, eggs". A tab stays.
    static const QRegularExpression special(R"(([\\;,]))"), lineEnd("\r\n?|\n"), control(R"([\x00-\x08\x0B-\x1F\x7F])");
    return text.replace(special, R"(\\1)").replace(lineEnd, R"(\n)").remove(control);
}

QString todoText(const TaskList::Task &task) {
    // The time has no zone, so it is read by the clock on the wall: half past nine gives T093000.
    // An invalid `dueTime` adds nothing to the date.
    const QStringList lines = {"BEGIN:VTODO",
                               "UID:" + QUuid::createUuid().toString(QUuid::WithoutBraces),
                               "SUMMARY:" + escaped(task.title),
                               "DUE:" + task.dueDate.toString("yyyyMMdd") + task.dueTime.toString("'T'HHmm'00'"),
                               "PRIORITY:" + QString::number(task.priority),
                               "END:VTODO\r\n"};
    return lines.join("\r\n");
}

// The list that the person has made the default one. Never empty: its service would hang over that.
QString chosenList() {
    constexpr auto key = "default-task-list";
    const auto settings = settingsWith("org.gnome.Evolution.DefaultSources", key);
    const QString chosen = settings ? takeText(g_settings_get_string(settings.get(), key)) : QString();
    return chosen.isEmpty() ? builtInList : chosen;
}

// The lists of Evolution Data Server, which the bus starts when it is needed.
class EvolutionTaskList : public QObject, public TaskList {
public:
    void add(const QList<Task> &tasks, Done done) override {
        QStringList texts;
        for (const Task &task : tasks)
            texts += todoText(task);
        // The chosen one may have been deleted since, or be somebody else's and only for reading.
        addTo(chosenList(), texts, [=, this](const QString &error) {
            if (error.isEmpty())
                done({});
            else
                addTo(builtInList, texts, done);
        });
    }

private:
    void addTo(const QString &list, const QStringList &tasks, const Done &done) {
        const auto toFactory = QDBusMessage::createMethodCall(factoryService, factoryPath, factory, "OpenTaskList");
        call(toFactory, {list}, done, [=, this](const QVariantList &place) {
            // The factory answers with the object's path first and the bus name second, while
            // `createMethodCall` wants the name first.
            const auto toList = [place](const char *method) {
                return QDBusMessage::createMethodCall(place.value(1).toString(), place.value(0).toString(), calendar,
                                                      method);
            };
            call(toList("Open"), {}, done, [=, this](const QVariantList &) {
                // All tasks go in one call rather than one by one, to be added together. The 0
                // must be unsigned, as D-Bus tells the two integer types apart.
                call(toList("CreateObjects"), {tasks, 0u}, done, [done](const QVariantList &) { done({}); });
            });
        });
    }

    void call(QDBusMessage question, const QVariantList &arguments, const Done &failed,
              const std::function<void(const QVariantList &results)> &next) {
        question.setArguments(arguments);
        // The watcher is a child of this object: if the list is destroyed before the reply,
        // neither callback runs. The callbacks are captured by value because the references end
        // with this method.
        const auto watcher = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(question), this);
        connect(watcher, &QDBusPendingCallWatcher::finished, this, [watcher, failed, next] {
            watcher->deleteLater();
            if (watcher->isError())
                failed(watcher->error().name() + ": " + watcher->error().message());
            else
                next(watcher->reply().arguments());
        });
    }
};

} // namespace

std::unique_ptr<TaskList> TaskList::create() { return std::make_unique<EvolutionTaskList>(); }
