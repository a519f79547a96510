#pragma once

#include <wayland-client.h>

#include <thread>

// A connection of this program's own with the desktop of a Wayland session, for one kind of service that it has, and a
// thread that hears what it tells.
class WaylandConnection {
public:
    explicit WaylandConnection(const wl_interface &service);
    ~WaylandConnection();

    // None where the desktop hasn't got it.
    wl_proxy *const &service = objects[0], *const &seat = objects[1];

    // Begins to hear. Before, `roundTrip` does so once.
    void listen();
    void roundTrip() { wl_display_roundtrip(display); }
    void flush() const { wl_display_flush(display); }
    // Hears nothing any more. Call it before anything ends that listens.
    void end();

    template <class... Arguments>
    static void ask(wl_proxy *object, uint32_t request, Arguments... arguments) {
        wl_proxy_marshal_flags(object, request, nullptr, 1, 0, arguments...);
    }

    template <class... Arguments>
    static wl_proxy *create(wl_proxy *maker, uint32_t request, const wl_interface &interface, Arguments... arguments) {
        return wl_proxy_marshal_flags(maker, request, &interface, wl_proxy_get_version(maker), 0, nullptr,
                                      arguments...);
    }

    // Has `hear` of `owner` called with what an object tells.
    template <auto hear, class Owner>
    static void follow(wl_proxy *object, Owner *owner) {
        const auto dispatch = [](const void *owner, void *object, uint32_t event, const wl_message *,
                                 wl_argument *values) {
            (static_cast<Owner *>(const_cast<void *>(owner))->*hear)(static_cast<wl_proxy *>(object), event, values);
            return 0;
        };
        wl_proxy_add_dispatcher(object, dispatch, owner, nullptr);
    }

private:
    wl_display *const display = wl_display_connect(nullptr);
    wl_proxy *objects[2] = {};
    std::thread thread;
};
