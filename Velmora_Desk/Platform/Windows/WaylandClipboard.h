#pragma once

#include "Platform/WaylandConnection.h"
#include "Platform/Windows/ClipboardProtocol.h"
#include "Platform/Windows/SharedClipboard.h"

#include <atomic>
#include <memory>
#include <mutex>

// The clipboard of a Wayland session whose desktop shows it also to programs that are not in front. Usable from any
// thread.
class WaylandClipboard : public SharedClipboard {
public:
    // Null where the desktop doesn't. `selected` is called, on a thread of its own, when somebody has selected
    // something, and `copied` when they have copied it.
    static std::unique_ptr<WaylandClipboard> create(
        std::function<void()> selected = [] {}, std::function<void()> copied = [] {});
    ~WaylandClipboard() override;

    std::optional<Copied> read() override;
    // Only its text. Empty when that is none, more than a megabyte or a secret, or was only given back.
    QString readText();
    QString readSelected() override;
    void offer(const Copied &copied) override;
    bool isOffering() override;
    // Whether what lies there comes from this program, also from another of these.
    bool isOurs();
    void awaitTelling(Clock &clock) override;
    int fetches() override { return fetched; }

private:
    WaylandClipboard() = default;
    bool connect();
    void hearDevice(wl_proxy *, uint32_t event, wl_argument *arguments);
    void hearTheirs(wl_proxy *, uint32_t event, wl_argument *arguments);
    void hearOurs(wl_proxy *source, uint32_t event, wl_argument *arguments);
    // What somebody else holds ready, and in which forms.
    struct Theirs {
        wl_proxy *offer = nullptr;
        QStringList forms;
    };
    std::optional<Copied> receive(const Theirs &theirs) const;
    std::optional<QByteArray> receive(const Theirs &theirs, const QString &form, qsizetype mostBytes,
                                      int patience) const;

    WaylandConnection desktop{ClipboardProtocol::Manager::interface}; // and all that it tells, on its thread
    wl_proxy *device = nullptr;
    std::atomic<int> fetched = 0;

    std::function<void()> selected, copied;

    std::mutex mutex; // for all below
    Theirs copiedByThem, selectedByThem;
    QStringList nextForms;
    wl_proxy *ours = nullptr; // what lies on the clipboard, until somebody else copies
    Copied offered;
};
