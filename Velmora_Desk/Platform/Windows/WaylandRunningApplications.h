#pragma once

#include "Platform/Windows/AccessibleElement.h"
#include "Platform/Windows/X11RunningApplications.h"

#include <QDBusMessage>

// The applications of a Wayland session: all X11 programs, and of the others only the one in front, if it reports to
// the accessibility bus.
class WaylandRunningApplications : public QObject, public X11RunningApplications {
    Q_OBJECT

public:
    WaylandRunningApplications();

    std::optional<RunningApplication> frontmost() const override;
    // Minimizes our window, whatever lies behind.
    void activatePrevious() override;

private:
    Q_SLOT void activeChanged(const QDBusMessage &event);
    Q_SLOT void ownerChanged(const QString &program, const QString &before, const QString &now);
    std::optional<RunningApplication> read();
    void connectToBus();

    struct ActiveWindow {
        AccessibleElement element;
        RunningApplication application = {};
    };

    // Only for the reading.
    QDBusConnection bus{QString()};
    QList<ActiveWindow> active; // the last one is in front: a window reports late that it no longer is

    BackgroundReading<std::optional<RunningApplication>> front;
};
