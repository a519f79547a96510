#include "Platform/Session/SessionWatcher.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

#include <algorithm>

namespace {

constexpr auto service = "org.freedesktop.login1";
constexpr auto manager = "org.freedesktop.login1.Manager";
constexpr auto session = "org.freedesktop.login1.Session";
constexpr auto properties = "org.freedesktop.DBus.Properties";
constexpr auto managerPath = "/org/freedesktop/login1";

// Each is the name of its interface, too.
const QStringList screenSaverNames = {"org.cinnamon.ScreenSaver", "org.mate.ScreenSaver", "org.xfce.ScreenSaver",
                                      "org.gnome.ScreenSaver", "org.freedesktop.ScreenSaver"};
// The one without a desktop leaves it to a property of the root window.
constexpr auto xScreenSaverStatus = "_SCREENSAVER_STATUS";
// Cinnamon's has this program, which keeps the screen locked when it crashes.
constexpr auto substitute = "cs-backup-locker";

// Calls `use` with the answer, if there is one.
template <class Answer, class Use>
void ask(QObject *owner, const QDBusConnection &bus, const QDBusMessage &question, Use use) {
    const auto watcher = new QDBusPendingCallWatcher(bus.asyncCall(question), owner);
    QObject::connect(watcher, &QDBusPendingCallWatcher::finished, owner, [watcher, use] {
        if (const QDBusPendingReply<Answer> reply = *watcher; !reply.isError())
            use(reply.value());
        watcher->deleteLater();
    });
}

} // namespace

SessionWatcher::SessionWatcher(SleepAndLock &state) : state(state) {
    auto bus = QDBusConnection::systemBus();
    bus.connect(service, managerPath, manager, "PrepareForSleep", &state, SLOT(setAsleep(bool)));
    const auto question = QDBusMessage::createMethodCall(service, managerPath, manager, "GetSession") << "auto";
    ask<QDBusObjectPath>(this, bus, question, [this](const QDBusObjectPath &session) { follow(session.path()); });
    followScreenSavers();
    followXScreenSaver();
}

void SessionWatcher::follow(const QString &path) {
    auto bus = QDBusConnection::systemBus();
    bus.connect(service, path, properties, "PropertiesChanged", this, SLOT(propertiesChanged(QString, QVariantMap)));
    const auto question = QDBusMessage::createMethodCall(service, path, properties, "GetAll") << session;
    ask<QVariantMap>(this, bus, question, [this](const QVariantMap &all) { propertiesChanged(session, all); });
}

void SessionWatcher::propertiesChanged(const QString &, const QVariantMap &properties) {
    if (properties.contains("LockedHint"))
        setLocked("LockedHint", properties["LockedHint"].toBool());
    // Another session is in front: somebody else's, or the login screen, by which some desktops lock.
    if (properties.contains("Active"))
        setLocked("Active", !properties["Active"].toBool());
}

void SessionWatcher::followScreenSavers() {
    auto bus = QDBusConnection::sessionBus();
    for (const QString &name : screenSaverNames) {
        bus.connect(name, {}, name, "ActiveChanged", this, SLOT(screenSaverChanged(QDBusMessage)));
        auto question = QDBusMessage::createMethodCall(name, '/' + QString(name).replace('.', '/'), name, "GetActive");
        question.setAutoStartService(false); // another desktop's may be installed
        ask<bool>(this, bus, question, [=, this](bool isActive) { setLocked(name, isActive); });
    }
    // One that ends takes its lock with it, unless it has a substitute.
    screenSavers.setConnection(bus);
    screenSavers.setWatchMode(QDBusServiceWatcher::WatchForUnregistration);
    screenSavers.setWatchedServices(screenSaverNames);
    connect(&screenSavers, &QDBusServiceWatcher::serviceUnregistered, this, [this](const QString &name) {
        setLocked(substitute, hasWindow("WM_CLASS", substitute));
        setLocked(name, false);
    });
}

void SessionWatcher::screenSaverChanged(const QDBusMessage &change) {
    setLocked(change.interface(), change.arguments().value(0).toBool());
}

void SessionWatcher::followXScreenSaver() {
    events.followProperties({events.x11.root()});
    const xcb_atom_t status = events.x11.atom(xScreenSaverStatus), lock = events.x11.atom("LOCK");
    // When it is ended, its status stays, but its window goes.
    const auto read = [=, this] {
        setLocked(xScreenSaverStatus, events.x11.numbers(events.x11.root(), xScreenSaverStatus).startsWith(lock) &&
                                          hasWindow("_SCREENSAVER_VERSION"));
    };
    connect(&events, &X11Events::propertyChanged, this, [=](xcb_atom_t property) {
        if (property == status)
            read();
    });
    connect(&events, &X11Events::happened, this, [=, this](const xcb_generic_event_t &event) {
        if ((event.response_type & 0x7f) != XCB_DESTROY_NOTIFY)
            return;
        setLocked(substitute, hasWindow("WM_CLASS", substitute));
        read();
    });
    read();
}

// Whether there is one with such a property. Its end comes as an event.
bool SessionWatcher::hasWindow(const QByteArray &property, const QByteArray &value) const {
    const uint32_t mask = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    return std::ranges::any_of(events.x11.windowsWith(property, value), [&](xcb_window_t window) {
        return events.x11.succeeded(xcb_change_window_attributes_checked(events.x11, window, XCB_CW_EVENT_MASK, &mask));
    });
}

void SessionWatcher::setLocked(const QString &witness, bool isLocked) {
    if (isLocked)
        witnesses += witness;
    else
        witnesses -= witness;
    state.setLocked(!witnesses.isEmpty());
}
