#pragma once

#include "Base/SerialQueue.h"
#include "Platform/RunningApplications.h"
#include "Platform/X11Connection.h"

// What the window manager tells about its windows.
class X11RunningApplications : public RunningApplications {
public:
    X11RunningApplications();

    QList<RunningApplication> all() const override;
    std::optional<RunningApplication> frontmost() const override;

private:
    struct Window {
        RunningApplication application;
        bool isOrdinary = true; // no panel and not the desktop itself
    };

    void hear(const xcb_generic_event_t &event);
    void refresh();
    Window describe(xcb_window_t window);
    bool isMinimized(xcb_window_t window) const;
    RunningApplication applicationOf(const QByteArray &windowClass);

    X11Events events;
    const QList<xcb_atom_t> telling; // the properties whose changes matter here
    std::atomic<bool> isRefreshing = false;

    mutable std::mutex mutex; // for the two below
    QList<RunningApplication> applications;
    std::optional<RunningApplication> front;

    // Only for the queue.
    const X11Connection x11;
    QHash<xcb_window_t, Window> windows;
    QHash<QByteArray, RunningApplication> byClass;

    SerialQueue queue{"applications"};
};
