#pragma once

#include "scenarios/driver/Control.h"

#include <QDBusConnection>
#include <QDBusPendingCall>
#include <QRect>

// What the program's windows show, as it tells the desktop's accessibility bus. Usable from any thread.
class ScreenReader {
public:
    struct Element {
        QString service, path;
        QString name;
        QStringList containers; // their names
        Role role{};
        bool isEnabled = true, isChecked = false, hasFocus = false;
        QRect area; // on the display; only `find` tells it
    };

    ScreenReader();
    ~ScreenReader();

    // All that is shown and has a name.
    QList<Element> everything() const;
    // In the order in which one reads.
    QList<Element> find(const Control &control) const;
    // Where it is now; null when it has gone.
    QRect areaOf(const Element &element) const;
    // What a field holds, or where a slider stands.
    QString textOf(const Element &element) const;

    bool hasWindow() const;
    bool isInFront() const;

    // The program's name on the bus; empty while it isn't there.
    QString program() const;
    // Returns when the program's main thread has answered; false when the program has gone.
    bool ping(const QString &program) const;

private:
    // Waits when it is looked at. Not valid when the program has gone.
    struct Answer {
        QDBusPendingCall call;
        operator QVariant() const;
    };

    Answer ask(const Element &element, const QString &interface, const QString &method,
               const QVariantList &arguments = {}) const;
    QList<Element> childrenOf(const Element &element) const;
    QList<Element> windows() const;
    void collect(const Element &parent, QList<Element> &all) const;

    const QDBusConnection bus;
};
