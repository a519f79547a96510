#include "Platform/Windows/AccessibleElement.h"
#include "Platform/DBus.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QDBusVirtualObject>
#include <QProcess>
#include <QTemporaryDir>

#include <future>

namespace {

// What keeps the list of the programs, and of the events that somebody wants from them.
class Registry : public QDBusVirtualObject {
public:
    using Reference = std::pair<QString, QDBusObjectPath>;

    QStringList programs;
    QSet<QString> heard; // the programs; an empty one stands for all

    QString introspect(const QString &) const override { return {}; }
    bool handleMessage(const QDBusMessage &call, const QDBusConnection &bus) override {
        QDBusMessage reply = call.createReply();
        if (call.member() == "GetChildren") {
            qDBusRegisterMetaType<Reference>();
            qDBusRegisterMetaType<QList<Reference>>();
            QList<Reference> children;
            for (const QString &program : programs)
                children += {program, QDBusObjectPath("/org/a11y/atspi/accessible/root")};
            reply << QVariant::fromValue(children);
        } else if (call.member() == "RegisterEvent") {
            heard += call.arguments().value(2).toString();
        } else if (call.member() == "DeregisterEvent") {
            heard.clear();
        }
        return bus.send(reply);
    }
};

} // namespace

TEST(AccessibleEvents, AreNotAskedOfAnOfficeSuiteThatWouldDoEverythingTwice) {
    const QTemporaryDir folder;
    const QString office = folder.filePath("soffice.bin"), library = folder.filePath("libQt5Gui.so.5");
    ASSERT_TRUE(QFile::copy("/usr/bin/gdbus", office));
    ASSERT_TRUE(QFile::copy("/lib/x86_64-linux-gnu/libutil.so.1", library));

    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "registry");
    const QDBusConnection listener = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "listener");
    Registry registry;
    ASSERT_TRUE(bus.registerVirtualObject("/org/a11y/atspi", &registry, QDBusConnection::SubPath));
    ASSERT_TRUE(bus.registerService("org.a11y.atspi.Registry"));
    AccessibleEvents events({"object:state-changed:focused"});
    const auto heard = [&] {
        auto asking = std::async([&] { events.request(listener); });
        waitUntil([&] { return asking.wait_for(0s) == std::future_status::ready; });
        return registry.heard;
    };
    const QString other = bus.baseService();
    registry.programs = {other};
    EXPECT_EQ(heard(), QSet<QString>({""}));

    const QStringList before = DBus::callBus(listener, "ListNames").arguments()[0].toStringList();
    QProcess program;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("LD_PRELOAD", library);
    program.setProcessEnvironment(environment);
    program.start(office, {"monitor", "--session", "--dest", "org.example.None"});
    QStringList come;
    EXPECT_TRUE(waitUntil([&] {
        come = DBus::callBus(listener, "ListNames").arguments()[0].toStringList();
        come.removeIf([&](const QString &name) { return before.contains(name); });
        return !come.isEmpty();
    }));
    registry.programs = QStringList{other} + come;
    EXPECT_EQ(heard(), QSet<QString>({other}));

    registry.programs = {other};
    EXPECT_EQ(heard(), QSet<QString>({""})) << "it has ended";
    program.kill();
    program.waitForFinished();
    for (const char *name : {"registry", "listener"})
        QDBusConnection::disconnectFromBus(name);
}
