// hidapi with a virtual mouse controller behind it. A program that loads this library in place of the system's sees the
// VirtualMouse that it runs under, and no device without one.

#include "device/HidPacket.h"

#include <hidapi.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

// Carries hidapi calls to a controller behind a Unix socket: a request becomes one HidPacket on a
// connection of its own, and one packet comes back with the result. A negative size in the answer
// means failure, which callers see as a negative count, a null handle or an empty list. A handle
// holds only a node number, so no connection stays open between calls. hid_enumerate writes that
// number into the path, and hid_open_path reads it back from there.
struct hid_device_ {
    uint32_t node;
};

namespace {

std::string folder() {
    const char *path = std::getenv("VIRTUAL_HID");
    return path ? path : "/nonexistent";
}

// Bytes that do not fit into the packet are cut off. Whatever fails on the way, the answer has
// size -1.
HidPacket ask(HidPacket::Call call, uint32_t node = 0, const unsigned char *bytes = nullptr, size_t size = 0) {
    HidPacket packet{call, node, int32_t(std::min(size, sizeof packet.bytes))};
    std::copy_n(bytes, packet.size, packet.bytes);
    sockaddr_un address{.sun_family = AF_UNIX};
    (folder() + "/door").copy(address.sun_path, sizeof address.sun_path - 1);
    const int socket = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    // A peer that has gone must give an error here, not a SIGPIPE, and a stream may deliver the
    // answer in pieces, hence MSG_WAITALL.
    if (::connect(socket, reinterpret_cast<sockaddr *>(&address), sizeof address) != 0 ||
        ::send(socket, &packet, sizeof packet, MSG_NOSIGNAL) != sizeof packet ||
        ::recv(socket, &packet, sizeof packet, MSG_WAITALL) != sizeof packet)
        packet.size = -1;
    ::close(socket);
    return packet;
}

// A negative size is returned as it is, with nothing copied. An answer of 10 bytes with room for 4
// copies 4 and returns 4.
int take(const HidPacket &answer, unsigned char *bytes, size_t most) {
    const int size = std::min(answer.size, int(most));
    std::copy_n(answer.bytes, std::max(size, 0), bytes);
    return size;
}

} // namespace

hid_device_info *hid_enumerate(unsigned short, unsigned short) {
    const HidPacket answer = ask(HidPacket::List);
    hid_device_info *first = nullptr, **next = &first;
    HidPacket::Interface interface;
    // A failed answer has size -1, so the loop does not run and the list is null.
    for (int at = 0; at < answer.size; at += sizeof interface, next = &(*next)->next) {
        std::memcpy(&interface, answer.bytes + at, sizeof interface);
        *next = new hid_device_info{.path = strdup((folder() + "/dev/hidraw" + std::to_string(interface.node)).c_str()),
                                    .vendor_id = interface.vendor,
                                    .product_id = interface.product,
                                    .usage_page = interface.usagePage,
                                    .bus_type = interface.isOnBluetooth ? HID_API_BUS_BLUETOOTH : HID_API_BUS_USB};
    }
    return first;
}

void hid_free_enumeration(hid_device_info *first) {
    if (!first)
        return;
    hid_free_enumeration(first->next);
    std::free(first->path);
    delete first;
}

hid_device *hid_open_path(const char *path) {
    // The number follows the last 'w': "/dev/hidraw12" gives 12.
    const uint32_t node = std::atoi(std::strrchr(path, 'w') + 1);
    return ask(HidPacket::Open, node).size < 0 ? nullptr : new hid_device{node};
}

void hid_close(hid_device *device) { delete device; }

int hid_write(hid_device *device, const unsigned char *report, size_t size) {
    return ask(HidPacket::Write, device->node, report, size).size;
}

int hid_read_timeout(hid_device *device, unsigned char *report, size_t most, int) {
    return take(ask(HidPacket::Read, device->node), report, most);
}

int hid_send_feature_report(hid_device *device, const unsigned char *report, size_t size) {
    return ask(HidPacket::SendFeature, device->node, report, size).size;
}

int hid_get_feature_report(hid_device *device, unsigned char *report, size_t most) {
    // Only the first byte, the report's ID, goes out; the answer then overwrites the buffer.
    return take(ask(HidPacket::GetFeature, device->node, report, 1), report, most);
}

const wchar_t *hid_error(hid_device *) { return L"No such device"; }
