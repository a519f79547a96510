#pragma once

#include "Platform/Windows/Copied.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <thread>

struct wl_display;
struct wl_proxy;
union wl_argument;

// The clipboard of a Wayland session whose desktop shows it also to programs that are not in front. Usable from any
// thread.
class WaylandClipboard {
public:
    // Null where the desktop doesn't.
    static std::unique_ptr<WaylandClipboard> create();
    ~WaylandClipboard();

    // What was copied last. None when it can't be had whole. Waits for the program that has it: never on the main
    // thread.
    std::optional<Copied> read();
    // Takes the place of that.
    void offer(const Copied &copied);
    // Whether that still lies there, and nobody has copied something else.
    bool isOffering();
    // How often something that was offered has been fetched.
    int fetches() const { return fetched; }

private:
    WaylandClipboard() = default;
    bool connect();
    void hearDevice(wl_proxy *, uint32_t event, wl_argument *arguments);
    void hearTheirs(wl_proxy *, uint32_t event, wl_argument *arguments);
    void hearOurs(wl_proxy *source, uint32_t event, wl_argument *arguments);
    std::optional<QByteArray> receive(const QString &form) const;

    wl_display *display = nullptr;
    wl_proxy *manager = nullptr, *seat = nullptr, *device = nullptr;
    std::atomic<int> fetched = 0;

    std::mutex mutex;                            // for all below
    wl_proxy *theirs = nullptr, *ours = nullptr; // what lies on the clipboard; ours only until somebody else copies
    QStringList forms, nextForms;                // of theirs
    Copied offered;

    std::thread thread; // for all that the desktop tells
};
