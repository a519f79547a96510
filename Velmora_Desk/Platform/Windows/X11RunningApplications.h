#pragma once

#include "Platform/BackgroundReading.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/X11Connection.h"

// What the window manager tells about its windows.
class X11RunningApplications : public RunningApplications {
public:
    X11RunningApplications();

    QList<RunningApplication> all() const override { return state.get().all; }
    std::optional<RunningApplication> frontmost() const override { return state.get().frontmost; }
    void activate(const RunningApplication &application) override;
    void activatePrevious() override;
    void hide(const RunningApplication &application) override;
    void quit(const RunningApplication &application) override;

private:
    struct State {
        QList<RunningApplication> all;
        std::optional<RunningApplication> frontmost;
        xcb_window_t previous = XCB_NONE; // the one in front of all others that are not ours
    };
    using Program = std::pair<QByteArray, qint64>; // the class of its windows, and its process
    struct Window {
        Program program;
        RunningApplication application;
        bool isOrdinary = true;
        bool isOfDesktop = false;    // a panel, or the desktop itself
        bool isStartPicture = false; // and never has the keyboard, unless it is more than that
    };

    void activate(xcb_window_t window);
    State read();
    Window describe(xcb_window_t window, const QList<quint32> &open);
    xcb_window_t ownerOf(xcb_window_t window, const QList<quint32> &open) const;
    bool hasState(xcb_window_t window, const char *state) const;
    quint32 desktopOf(xcb_window_t window) const;
    bool isOnThisDesktop(xcb_window_t window) const;
    RunningApplication applicationOf(const Program &program);

    X11Events events;
    const QList<xcb_atom_t> telling; // the properties whose changes matter here

    const X11Connection x11;

    // Only for the reading.
    QList<xcb_window_t> used; // the one in use is the last
    QHash<Program, RunningApplication> byProgram;

    BackgroundReading<State> state;
};
