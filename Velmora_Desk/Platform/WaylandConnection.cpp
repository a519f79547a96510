#include "Platform/WaylandConnection.h"

#include <algorithm>
#include <string_view>

#include <sys/socket.h>

WaylandConnection::WaylandConnection(const wl_interface &wanted) {
    if (!display)
        return;
    struct Search {
        const wl_interface *kinds[2];
        wl_proxy **objects;
    } search = {{&wanted, &wl_seat_interface}, objects};
    const wl_registry_listener listener = {
        [](void *data, wl_registry *registry, uint32_t name, const char *interface, uint32_t version) {
            const auto [kinds, objects] = *static_cast<Search *>(data);
            for (int index = 0; index < 2; ++index) {
                if (!objects[index] && interface == std::string_view(kinds[index]->name))
                    objects[index] =
                        static_cast<wl_proxy *>(wl_registry_bind(registry, name, kinds[index], std::min(version, 2u)));
            }
        },
        [](void *, wl_registry *, uint32_t) {}};
    wl_registry *registry = wl_display_get_registry(display);
    wl_registry_add_listener(registry, &listener, &search);
    roundTrip();
    wl_registry_destroy(registry);
}

WaylandConnection::~WaylandConnection() {
    if (!display)
        return;
    end();
    for (wl_proxy *object : objects) {
        if (object)
            wl_proxy_destroy(object);
    }
    wl_display_disconnect(display);
}

void WaylandConnection::listen() {
    thread = std::thread([this] {
        while (wl_display_dispatch(display) >= 0) {
        }
    });
}

void WaylandConnection::end() {
    if (!thread.joinable())
        return;
    shutdown(wl_display_get_fd(display), SHUT_RDWR); // this ends it
    thread.join();
}
