#pragma once

#include "Base/Clock.h"
#include "Base/SerialQueue.h"
#include "Platform/Portal.h"
#include "Platform/Session/SleepAndLock.h"

#include <QDBusConnection>
#include <QDBusServiceWatcher>
#include <QPoint>
#include <QSet>

// The keyboard and the mouse of a Wayland session, as its portal hands them out if the person allows it.
class RemoteDesktop : public QObject {
    Q_OBJECT

public:
    // The one of this session; null when this is no Wayland session.
    static std::unique_ptr<RemoteDesktop> create(const SleepAndLock &screen, Clock &clock, Queue &main);

    // `file` remembers that the person has allowed it: then it needs no `ask`.
    RemoteDesktop(const QString &file, const SleepAndLock &screen, Clock &clock, Queue &main);

    // Has the desktop ask the person, unless it remembers the answer. On the main thread.
    void ask();
    // Stays true while the screen is dark or locked, though nothing arrives then. From any thread.
    bool isAllowed() const { return allowed; }
    // The portal's version: from 2 on it remembers the answer, and 0 is none. Waits for it: never on the main thread.
    static uint version();

    // All from any thread. They arrive in this order, and soon; `sync` waits until they have. Only the pointer's steps
    // wait for no key. Keys and buttons by their numbers in the kernel.
    void setKey(int key, bool down);
    void setButton(int button, bool down);
    void movePointer(QPoint step);
    void scroll(QPoint pixels); // as far as the pages move to the right and down
    void turnWheel(QPoint steps);
    void sync();

private:
    void selectDevices();
    void request(const QString &method, const QVariantList &arguments, const QVariantMap &options,
                 std::function<void(const QVariantMap &results)> next);
    void begin(const QVariantMap &results);
    void giveUp(Portal::Answer answer);
    void closeOpening();
    void forget();
    Q_SLOT void closed(const QDBusMessage &message);
    bool isPersonAway() const { return isDark || screen.isSleepingOrLocked(); }
    Q_SLOT void setDark(bool isDarkNow);
    void comeBack();
    void resume();

    void postInOrder(Queue::Job job);

    // These run on the keys' queue.
    using Input = std::pair<QString, int>;
    void set(const QString &event, int code, bool down);

    bool send(const QString &event, const QVariantList &values);
    QString currentSession();
    void setSession(const QString &path);

    const QString file;
    const SleepAndLock &screen;
    Clock &clock;
    Queue &main;
    std::atomic<bool> allowed;
    bool isRemembered;   // by the file; the desktop is then asked again when it could not answer
    bool isDark = false; // GNOME's screen
    QDBusServiceWatcher portal{Portal::service, QDBusConnection::sessionBus(),
                               QDBusServiceWatcher::WatchForUnregistration};
    QString opening; // the path of the session that is asked for; empty while none is
    Timer patience;  // with the portal
    Timer nextStep;  // after the end of a session or a silence

    std::mutex mutex;
    QString session; // its path on the bus; empty while there is none

    // Only for the keys' queue.
    QSet<Input> down;
    // Asked once: meanwhile a modifier is down, and would make shortcuts of what the person types.
    bool awaitsInputMethod = false;
    bool isKeyUnderway = false; // one that was pressed since a modifier has changed

    std::mutex order; // both queues get what both are there for in the same order
    SerialQueue keys{"remote keys"}, pointer{"remote pointer"};
};
