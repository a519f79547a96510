/*
 * Runs a small Wayland server inside the test, which clipboard code finds through WAYLAND_DISPLAY.
 * A thread handles requests about once a millisecond, and each of them ends in answer(), whichever
 * object it was sent to. What is copied lies in one of two places: in `source` with `forms` when
 * the program under test has copied it, in `copied` when another has. tell() offers it anew
 * whenever that changes. Tests act through copy(), select() and fetch(), which share the mutex
 * with the thread.
 */
#pragma once

#include "Platform/Windows/ClipboardProtocol.h"
#include "Platform/Windows/Copied.h"

#include <wayland-server-core.h>

#include <QFile>

#include <atomic>
#include <mutex>
#include <thread>
#include <unistd.h>

using namespace ClipboardProtocol;

// The compositor of a Wayland session, as far as its clipboard goes.
class TestCompositor {
public:
    TestCompositor() {
        qputenv("WAYLAND_DISPLAY", wl_display_add_socket_auto(display));
        wl_global_create(display, &wl_seat_interface, 1, this, bind<&wl_seat_interface>);
        wl_global_create(display, &Manager::interface, 2, this, bind<&Manager::interface>);
        // Starts last, once the socket and the globals exist. The sleep lies outside the lock, or
        // the test's calls would hardly get their turn. What copy() and select() post goes out
        // with the flush of the next round.
        thread = std::thread([this] {
            while (!isEnding) {
                {
                    const std::lock_guard lock(mutex);
                    handleRequests();
                    wl_display_flush_clients(display);
                }
                usleep(1000);
            }
        });
    }
    ~TestCompositor() {
        isEnding = true;
        // The thread uses the display until it has ended, so it is joined before anything is
        // destroyed.
        thread.join();
        wl_display_destroy_clients(display);
        wl_display_destroy(display);
        qunsetenv("WAYLAND_DISPLAY");
    }

    // Another program copies something. It gives it to nobody if it `hangs`.
    void copy(const Copied &content, bool hangs = false) {
        const std::lock_guard lock(mutex);
        copied = content;
        isHanging = hangs;
        if (wl_resource *before = std::exchange(source, nullptr))
            wl_resource_post_event(before, Source::Cancelled);
        tell();
    }

    // The program in front selects a text.
    void select(const QByteArray &text) {
        const std::lock_guard lock(mutex);
        selected = text;
        const QByteArray form = "text/plain;charset=utf-8";
        // Needs a device, so the program must have asked for one before. The offer is made as an
        // argument, and is thus announced with its form before the event that names it. If
        // `copied` lacks this form, "receive" falls back to `selected`.
        wl_resource_post_event(device, Device::Selected, newOffer({form}));
    }

    // The program in front fetches what lies there.
    QByteArray fetch(const QByteArray &form) {
        int ends[2];
        {
            const std::lock_guard lock(mutex);
            handleRequests(); // what was offered before is there no longer
            if (!source || !forms.contains(form))
                return copied.value(form);
            if (pipe(ends) != 0)
                return {};
            wl_resource_post_event(source, Source::Send, form.constData(), ends[1]);
            wl_display_flush_clients(display);
        }
        // libwayland has sent a duplicate of this end. If ours stayed open, readAll() would never
        // see the end of the pipe. The lock is free by now, so the thread goes on with requests
        // while this reads.
        close(ends[1]);
        QFile reading;
        reading.open(ends[0], QFile::ReadOnly, QFile::AutoCloseHandle);
        return reading.readAll();
    }

private:
    void handleRequests() { wl_event_loop_dispatch(wl_display_get_event_loop(display), 0); }

    template <const wl_interface *interface>
    static void bind(wl_client *client, void *self, uint32_t version, uint32_t id) {
        static_cast<TestCompositor *>(self)->add(client, *interface, version, id);
    }

    wl_resource *add(wl_client *client, const wl_interface &interface, int version, uint32_t id) {
        wl_resource *resource = wl_resource_create(client, &interface, version, id);
        const auto answer = [](const void *self, void *target, uint32_t request, const wl_message *message,
                               wl_argument *arguments) {
            const_cast<TestCompositor *>(static_cast<const TestCompositor *>(self))
                ->answer(static_cast<wl_resource *>(target), request, message->name, arguments);
            return 0;
        };
        // The dispatcher can't capture anything, so `this` travels as the implementation and comes
        // back as `self`.
        wl_resource_set_dispatcher(resource, answer, this, this, nullptr);
        return resource;
    }

    // Runs within handleRequests(), with the mutex held. Forms gather in `newForms` first: after
    // "create_data_source" and two times "offer", `forms` is still the old list, and
    // "set_selection" replaces it with both.
    void answer(wl_resource *object, uint32_t, std::string_view request, wl_argument *arguments) {
        wl_client *client = wl_resource_get_client(object);
        if (request == "create_data_source") {
            newForms.clear();
            add(client, Source::interface, 1, arguments[0].n);
        } else if (request == "get_data_device") {
            device = add(client, Device::interface, 2, arguments[0].n);
            tell();
        } else if (request == "offer") {
            newForms += arguments[0].s;
        } else if (request == "set_selection") {
            source = reinterpret_cast<wl_resource *>(arguments[0].o);
            forms = newForms;
            copied.clear();
            tell();
        } else if (request == "receive") {
            const QByteArray content = copied.value(arguments[0].s, selected);
            // Closing tells the reader that the content is complete. With `isHanging` the end
            // stays open, so the reader waits for bytes that don't come.
            if (!isHanging && write(arguments[1].h, content.constData(), content.size()) == content.size())
                close(arguments[1].h);
        } else if (request == "destroy") {
            wl_resource_destroy(object);
        }
    }

    void tell() {
        // Never mixes the two: copy() clears `source`, and "set_selection" clears `copied`.
        QByteArrayList all = source ? forms : QByteArrayList();
        for (const QString &form : copied.keys())
            all += form.toUtf8();
        if (device)
            wl_resource_post_event(device, Device::Copied, newOffer(all));
    }

    wl_resource *newOffer(const QByteArrayList &forms) {
        // An id of 0 lets libwayland choose one on the server's side.
        wl_resource *offer = add(wl_resource_get_client(device), Offer::interface, 1, 0);
        wl_resource_post_event(device, Device::NewOffer, offer);
        for (const QByteArray &form : forms)
            wl_resource_post_event(offer, Offer::Form, form.constData());
        return offer;
    }

    wl_display *const display = wl_display_create();
    std::atomic<bool> isEnding = false;
    std::mutex mutex; // for all below
    wl_resource *device = nullptr, *source = nullptr;
    QByteArrayList forms, newForms;
    Copied copied;
    QByteArray selected;
    bool isHanging = false;
    std::thread thread;
};
