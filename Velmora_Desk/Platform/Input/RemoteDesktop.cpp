#include "Platform/Input/RemoteDesktop.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Platform/DBus.h"
#include "Platform/Files/Places.h"
#include "Platform/Input/InputMethod.h"
#include "Platform/Windows/Compositor.h"

#include <QDBusObjectPath>
#include <QDBusVariant>
#include <QFile>

#include <linux/input-event-codes.h>

#include <barrier>

namespace {

constexpr auto interface = "org.freedesktop.portal.RemoteDesktop";
constexpr auto sessionInterface = "org.freedesktop.portal.Session";

constexpr uint keyboardAndPointer = 1 | 2;
constexpr uint forGood = 2;
constexpr int longestStart = 3000; // of the portal, in milliseconds
// At login, the portal may still be busy with its own start.
constexpr auto longestAnswer = 10s, pauseAfterSilence = 10s;

// KWin treats a distance as that of a wheel, in which ten units are a step: programs scroll five times as far. It also
// scrolls up for what should go down.
constexpr double kwinPixels = 5;
constexpr int kwinStep = 50;

constexpr std::array modifiers = {KEY_LEFTSHIFT, KEY_RIGHTSHIFT, KEY_LEFTCTRL,  KEY_RIGHTCTRL, KEY_LEFTALT,
                                  KEY_RIGHTALT,  KEY_LEFTMETA,   KEY_RIGHTMETA, KEY_CAPSLOCK};

// A locked screen ends the session, and GNOME's also when it is only dark. The news of that may come this much earlier
// or later.
constexpr auto lockingTime = 2s;

QVariant handle(const QString &session) { return QVariant::fromValue(QDBusObjectPath(session)); }

} // namespace

std::unique_ptr<RemoteDesktop> RemoteDesktop::create(const SleepAndLock &screen, Clock &clock, Queue &main) {
    if (!isWaylandSession())
        return nullptr;
    return std::make_unique<RemoteDesktop>(Places::dataFolder() + "/remote-desktop", screen, clock, main);
}

RemoteDesktop::RemoteDesktop(const QString &file, const SleepAndLock &screen, Clock &clock, Queue &main)
    : file(file), screen(screen), clock(clock), main(main), allowed(QFile::exists(file)), isRemembered(allowed) {
    connect(&screen, &SleepAndLock::changed, this, &RemoteDesktop::comeBack);
    // By the name of GNOME's shell itself: the one of this interface has a relay that isn't always there.
    QDBusConnection::sessionBus().connect("org.gnome.Shell.ScreenShield", "/org/gnome/ScreenSaver",
                                          "org.gnome.ScreenSaver", "ActiveChanged", this, SLOT(setDark(bool)));
    // Of whichever session: each lock ends one.
    QDBusConnection::sessionBus().connect(Portal::service, {}, sessionInterface, "Closed", this,
                                          SLOT(closed(QDBusMessage)));
    // A portal that crashes or is updated doesn't report the end of the session, nor that of the desktop's part of it.
    for (const char *desktop : {"gnome", "kde"})
        portal.addWatchedService(QString("org.freedesktop.impl.portal.desktop.") + desktop);
    connect(&portal, &QDBusServiceWatcher::serviceUnregistered, this, [this] {
        setSession({});
        opening.clear();
        nextStep.cancel();
        resume();
    });
    if (isRemembered)
        ask();
}

uint RemoteDesktop::version() {
    const QDBusMessage question =
        DBus::methodCall(Portal::service, Portal::path, DBus::properties, "Get", {interface, "version"});
    const QDBusMessage answer = DBus::call(QDBusConnection::sessionBus(), question, longestStart);
    return answer.arguments().value(0).value<QDBusVariant>().variant().toUInt();
}

void RemoteDesktop::setKey(int key, bool isDown) {
    keys.post([=, this] {
        const bool isModifier = std::ranges::find(modifiers, key) != modifiers.end();
        if (isModifier && std::exchange(isKeyUnderway, false) && awaitsInputMethod)
            awaitInputMethod(clock);
        set("NotifyKeyboardKeycode", key, isDown);
        isKeyUnderway |= isDown && !isModifier;
    });
}

void RemoteDesktop::setButton(int button, bool isDown) {
    postInOrder([=, this] { set("NotifyPointerButton", button, isDown); });
}

void RemoteDesktop::movePointer(QPoint step) {
    pointer.post([=, this] { send("NotifyPointerMotion", {double(step.x()), double(step.y())}); });
}

void RemoteDesktop::scroll(QPoint pixels) {
    const double right = pixels.x(), down = pixels.y();
    postInOrder([=, this] {
        send("NotifyPointerAxis",
             isKWin() ? QVariantList{right / kwinPixels, -down / kwinPixels} : QVariantList{right, down});
    });
}

void RemoteDesktop::turnWheel(QPoint steps) {
    if (isKWin())
        return scroll(steps * kwinStep);
    for (const auto &[axis, count] : {std::pair(0u, steps.y()), {1u, steps.x()}}) {
        if (count != 0)
            postInOrder([=, this] { send("NotifyPointerAxisDiscrete", {axis, count}); });
    }
}

// A click and the wheel have the modifiers that were pressed before them, and are done where the pointer was then: both
// queues meet for them.
void RemoteDesktop::postInOrder(Queue::Job job) {
    const std::lock_guard lock(order);
    const auto meeting = std::make_shared<std::barrier<>>(2);
    pointer.post([meeting] {
        meeting->arrive_and_wait();
        meeting->arrive_and_wait();
    });
    keys.post([meeting, job = std::move(job)] {
        meeting->arrive_and_wait();
        job();
        meeting->arrive_and_wait();
    });
}

void RemoteDesktop::sync() {
    pointer.runAndWait([] {});
    keys.runAndWait([] {});
}

void RemoteDesktop::ask() {
    nextStep.cancel();
    if (!currentSession().isEmpty() || !opening.isEmpty())
        return;
    logLine("Asking the desktop for the pointer and the keyboard");
    const QString token = Portal::newToken();
    opening = Portal::objectPath("session", token);
    request("CreateSession", {}, {{"session_handle_token", token}}, [this](auto &) { selectDevices(); });
}

void RemoteDesktop::selectDevices() {
    QVariantMap options{{"types", keyboardAndPointer}, {"persist_mode", forGood}};
    if (const QByteArray token = contentOf(file); !token.isEmpty())
        options.insert("restore_token", QString::fromUtf8(token));
    request("SelectDevices", {handle(opening)}, options, [this](auto &) {
        request("Start", {handle(opening), Portal::frontWindow()}, {}, [this](const auto &results) { begin(results); });
        patience.cancel(); // the person may take any time
    });
}

// `next` is called if the answer is yes.
void RemoteDesktop::request(const QString &method, const QVariantList &arguments, const QVariantMap &options,
                            std::function<void(const QVariantMap &results)> next) {
    patience = clock.after(longestAnswer, main, [this] { giveUp(Portal::Answer::Unavailable); });
    Portal::ask(this, interface, method, arguments, options,
                [=, this, asked = opening](Portal::Answer answer, const QVariantMap &results) {
                    if (asked != opening)
                        return; // too late
                    if (answer == Portal::Answer::Yes)
                        next(results);
                    else // only the last question is the person's: GNOME's portal fails once after a crash
                        giveUp(method == "Start" ? answer : Portal::Answer::Unavailable);
                });
}

void RemoteDesktop::begin(const QVariantMap &results) {
    if ((results["devices"].toUInt() & keyboardAndPointer) != keyboardAndPointer) {
        closeOpening();
        return giveUp(Portal::Answer::No);
    }
    logLine("The desktop hands out the pointer and the keyboard");
    setSession(std::exchange(opening, {}));
    keys.post([this] { awaitsInputMethod = mustAwaitInputMethod(); });
    // Where there is no other keyboard, GNOME makes this one at its first key, and no program gets that.
    for (const bool isDown : {true, false})
        setKey(KEY_UNKNOWN, isDown);
    keys.post([this] {
        for (const auto &[event, code] : QSet(down))
            set(event, code, false);
    });
    allowed = isRemembered = true;
    // A token can be used once; each answer brings the next one.
    if (const QString error = saveFile(file, results["restore_token"].toString().toUtf8()); !error.isEmpty())
        logLine("⚠️ The permission to control the computer can't be remembered: ", error);
}

void RemoteDesktop::giveUp(Portal::Answer answer) {
    logLine("The desktop doesn't hand out the pointer and the keyboard: ", int(answer));
    patience.cancel();
    opening.clear();
    if (answer == Portal::Answer::No)
        return forget();
    if (isPersonAway())
        return; // it has taken the question away, which is asked again
    allowed = false;
    if (answer == Portal::Answer::Unavailable && isRemembered)
        nextStep = clock.after(pauseAfterSilence, main, [this] { ask(); });
}

void RemoteDesktop::closeOpening() {
    Portal::takeBack(this);
    if (!opening.isEmpty())
        QDBusConnection::sessionBus().send(DBus::methodCall(Portal::service, opening, sessionInterface, "Close", {}));
    opening.clear();
}

void RemoteDesktop::forget() {
    QFile::remove(file);
    allowed = isRemembered = false;
}

void RemoteDesktop::setDark(bool isDarkNow) {
    isDark = isDarkNow;
    comeBack();
}

void RemoteDesktop::comeBack() {
    if (isPersonAway() || (!isRemembered && opening.isEmpty()))
        return;
    // A question that was open when the screen was locked may still be there, but a "yes" leads nowhere then.
    closeOpening();
    ask();
}

void RemoteDesktop::closed(const QDBusMessage &message) {
    if (message.path() != currentSession())
        return;
    setSession({});
    nextStep = clock.after(lockingTime, main, [this] {
        if (isPersonAway())
            return;
        logLine("The person has ended the control of the computer");
        forget();
    });
}

void RemoteDesktop::resume() {
    const bool isEndUnexplained = allowed && nextStep.isActive(); // the person may have wanted it
    if (isRemembered && !isPersonAway() && !isEndUnexplained)
        ask();
}

void RemoteDesktop::set(const QString &event, int code, bool isDown) {
    if (isDown && currentSession().isEmpty())
        QMetaObject::invokeMethod(this, &RemoteDesktop::resume);
    if (isDown)
        down.insert({event, code});
    if (send(event, {code, uint(isDown)}) && !isDown)
        down.remove({event, code});
}

// Each event waits for its answer, or the portal could pass on the next one before it.
bool RemoteDesktop::send(const QString &event, const QVariantList &values) {
    const QString current = currentSession();
    if (current.isEmpty())
        return false;
    const QDBusMessage call = DBus::methodCall(Portal::service, Portal::path, interface, event,
                                               QVariantList{handle(current), QVariantMap()} + values);
    return DBus::call(QDBusConnection::sessionBus(), call, 1000).type() == QDBusMessage::ReplyMessage;
}

QString RemoteDesktop::currentSession() {
    const std::lock_guard lock(mutex);
    return session;
}

void RemoteDesktop::setSession(const QString &path) {
    const std::lock_guard lock(mutex);
    session = path;
}
