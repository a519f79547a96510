#pragma once

#include <QClipboard>
#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QDBusVirtualObject>
#include <QGuiApplication>
#include <QTimer>

#include <linux/input-event-codes.h>

// The portal of a Wayland desktop on the session bus, with the person who answers its question. There is no other
// keyboard, so no program gets the first key.
class TestRemoteDesktop : public QDBusVirtualObject {
public:
    uint version = 2; // the first that remembers an answer
    bool allows = true;
    bool hesitates = false; // the person, who then leaves the question open
    int unanswered = 0;     // so many of the next calls get no answer
    QString gnome = "48.2";
    bool isOverviewOpen = false;
    uint layout = 0; // that is in use, as KDE tells it

    TestRemoteDesktop() {
        for (const QString &part : {path, gnomesPath, QString("/Layouts")})
            bus.registerVirtualObject(part, this, QDBusConnection::SubPath);
        bus.registerService("org.freedesktop.portal.Desktop");
        for (const char *part :
             {"org.gnome.Shell", "org.gnome.Shell.ScreenShield", "org.gnome.Mutter.IdleMonitor", "org.kde.keyboard"})
            bus.registerService(part);
    }
    ~TestRemoteDesktop() override { QDBusConnection::disconnectFromBus(bus.name()); }

    // How often the person was asked.
    int questions = 0;
    QString openQuestion;
    // What has come since the last call, as "key+29 button+272 move 3,4", by the kernel's numbers. Whatever came before
    // the last was answered for is marked: a desktop may take such in any order. Only a key and a step of the pointer
    // have nothing to do with each other.
    QString take() { return std::exchange(input, {}).join(' '); }
    // What the program in front has fetched when V or Insert was pressed last.
    QString pasted;
    std::function<QString()> fetch = [] { return QGuiApplication::clipboard()->text(); };
    bool isOpen() const { return !session.isEmpty(); }
    // By the desktop, because the screen is dark or locked, or the person wants it.
    void endSession() {
        bus.send(QDBusMessage::createSignal(session, "org.freedesktop.portal.Session", "Closed") << QVariantMap());
        session.clear();
    }

    // The desktop's part of the portal crashes, and starts again.
    void crash() {
        session.clear();
        const QString part = "org.freedesktop.impl.portal.desktop.gnome";
        bus.registerService(part);
        bus.unregisterService(part);
    }

    void setScreenDark(bool isDark) {
        bus.send(QDBusMessage::createSignal("/org/gnome/ScreenSaver", "org.gnome.ScreenSaver", "ActiveChanged")
                 << isDark);
    }

    QString introspect(const QString &) const override { return {}; }

    bool handleMessage(const QDBusMessage &call, const QDBusConnection &) override {
        const QString method = call.member();
        const QVariantList arguments = call.arguments();
        if (method == "Get" && arguments.value(1) == "OverviewActive")
            return bus.send(call.createReply(QVariant::fromValue(QDBusVariant(isOverviewOpen))));
        if (method == "Get") {
            const bool isGnomes = call.path().startsWith(gnomesPath);
            if (isGnomes && hasKeyboard) // for so long a modifier may be down
                input += "question";
            return bus.send(call.createReply(QVariant::fromValue(QDBusVariant(isGnomes ? gnome : QVariant(version)))));
        }
        if (method == "getLayout")
            return bus.send(call.createReply(layout));
        if (method == "GetIdletime")
            return bus.send(call.createReply(0ULL));
        if (method.startsWith("Notify"))
            return notify(call);

        if (method == "Close") {
            if (call.path() == openQuestion)
                openQuestion.clear();
            return true;
        }
        if (unanswered > 0)
            return --unanswered, true;

        const auto options = qdbus_cast<QVariantMap>(arguments.constLast());
        const QString caller = call.service().mid(1).replace(u'.', u'_');
        const QString request = path + "/request/" + caller + u'/' + options["handle_token"].toString();
        uint answer = 0;
        QVariantMap results;
        if (method == "CreateSession") {
            opening = path + "/session/" + caller + u'/' + options["session_handle_token"].toString();
            results = {{"session_handle", opening}};
        } else if (method == "SelectDevices") {
            isKnown = version > 1 && !token.isEmpty() && options["restore_token"] == token;
        } else if (method == "Start") {
            questions += !isKnown;
            if (hesitates) {
                openQuestion = request;
                return bus.send(call.createReply(QVariant::fromValue(QDBusObjectPath(request))));
            }
            answer = !isKnown && !allows;
            session = answer == 0 ? opening : QString();
            hasKeyboard = false;
            token = QString("token %1").arg(++tokens);
            results = {{"devices", 3u}};
            if (version > 1)
                results.insert("restore_token", token);
        }
        bus.send(call.createReply(QVariant::fromValue(QDBusObjectPath(request))));
        return bus.send(QDBusMessage::createSignal(request, "org.freedesktop.portal.Request", "Response")
                        << answer << results);
    }

private:
    bool notify(const QDBusMessage &call) {
        const QVariantList values = call.arguments();
        if (session.isEmpty() || values[0].value<QDBusObjectPath>().path() != session)
            return bus.send(call.createErrorReply(QDBusError::AccessDenied, "Invalid session"));
        const QString sign = values[3].toUInt() ? "+" : "-", kind = call.member().mid(6);
        if (kind == "KeyboardKeycode" && (!std::exchange(hasKeyboard, true) || values[2] == KEY_UNKNOWN))
            return bus.send(call.createReply());
        const QString event = kind == "KeyboardKeycode" ? "key" + sign + values[2].toString()
                              : kind == "PointerButton" ? "button" + sign + values[2].toString()
                                                        : QString("%1 %2,%3")
                                                              .arg(kind == "PointerMotion" ? "move" : "scroll")
                                                              .arg(values[2].toDouble())
                                                              .arg(values[3].toDouble());
        if (event == "key+47" || event == "key+110")
            pasted = fetch();
        const bool isEarly = std::ranges::any_of(underway, [&](const QString &other) {
            return QSet{kind, other} != QSet<QString>{"KeyboardKeycode", "PointerMotion"};
        });
        input += isEarly ? event + "(too early)" : event;
        underway += kind;
        QTimer::singleShot(0, this, [this, call, kind] {
            underway.removeOne(kind);
            bus.send(call.createReply());
        });
        return true;
    }

    const QString path = "/org/freedesktop/portal/desktop", gnomesPath = "/org/gnome";
    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "remote desktop");
    QString opening, session, token;
    QStringList input;
    int tokens = 0;
    QStringList underway; // kinds of input
    bool isKnown = false, hasKeyboard = false;
};
