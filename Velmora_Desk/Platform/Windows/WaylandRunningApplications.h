#pragma once

#include "Platform/Windows/AccessibleElement.h"
#include "Platform/Windows/X11RunningApplications.h"

#include <QDBusMessage>
#include <QSet>

// The applications of a Wayland session: all X11 programs, and of the others only the one in front, if KWin tells or it
// reports to the accessibility bus itself.
class WaylandRunningApplications : public QObject, public X11RunningApplications {
    Q_OBJECT

public:
    WaylandRunningApplications();

    // Also one that only shows a picture yet, for the time of its start.
    QList<RunningApplication> all() const override;
    std::optional<RunningApplication> frontmost() const override;
    // Of the others only the one in front, and only in KWin: it gets past a dialog.
    void activate(const RunningApplication &application) override;
    // Minimizes our window, whatever lies behind.
    void activatePrevious() override;

    // For our script in KWin. All are empty when no window is in front.
    Q_SCRIPTABLE Q_SLOT void frontChanged(const QString &processId, const QString &entry, const QString &windowClass,
                                          const QString &title, const QString &window);

private:
    Q_SLOT void activeChanged(const QDBusMessage &event);
    Q_SLOT void programsChanged();
    Q_SLOT void ownerChanged(const QString &program, const QString &before, const QString &now);
    std::optional<RunningApplication> read();
    void askKWin();
    void connectToBus();
    void greetPrograms();
    void setActive(const AccessibleElement &window, bool isActive);

    struct ActiveWindow {
        AccessibleElement element;
        std::optional<RunningApplication> application = {};
    };

    // Only for the reading.
    std::optional<RunningApplication> inKWin;
    bool isKWinAsked = false;
    bool isDialogInTheWay = false; // perhaps
    QDBusConnection bus{QString()};
    AccessibleEvents requested{{}};
    bool areProgramsNew = false;
    QSet<QString> greeted;      // the programs that have told whether one of their windows is in front
    QList<ActiveWindow> active; // the last one is in front: a window reports late that it no longer is

    BackgroundReading<std::optional<RunningApplication>> front;
};
