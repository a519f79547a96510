#pragma once

#include "Platform/Windows/AccessibleElement.h"
#include "Platform/Windows/X11RunningApplications.h"

#include <QDBusMessage>
#include <QHash>

// Those of a Wayland session: X11 programs as ever, and of the others the one in front, if it tells the accessibility
// bus.
class WaylandRunningApplications : public QObject, public X11RunningApplications {
    Q_OBJECT

public:
    WaylandRunningApplications();

    std::optional<RunningApplication> frontmost() const override;

private:
    Q_SLOT void activeChanged(const QDBusMessage &event);
    Q_SLOT void ownerChanged(const QString &program, const QString &before, const QString &now);
    std::optional<RunningApplication> read();
    void connectToBus();

    // Only for the reading.
    QDBusConnection bus{QString()};
    QHash<QString, RunningApplication> programs; // by their names on the bus
    QList<AccessibleElement> active; // the last to say so is in front: the one before says later that it is no more

    BackgroundReading<std::optional<RunningApplication>> front;
};
