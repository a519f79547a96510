#pragma once

#include <cerrno>
#include <cstdint>
#include <string>

#include <sys/socket.h>

// What a device says of itself when it comes on the bus. It has one configuration.
struct UsbDescription {
    static constexpr int packetSize = 512;

    struct Interface {
        uint8_t interfaceClass, subclass;
        uint8_t in, out; // its two bulk endpoints
    };

    uint16_t vendor = 0;
    uint16_t product = 0;
    char manufacturer[32] = "";
    char name[32] = "";
    Interface interfaces[2] = {};
    uint32_t interfaceCount = 0;
    uint32_t accessoryVersion = 0; // 0: it can't be switched into accessory mode
    int32_t openError = 0;         // what libusb answers to whoever opens it, as -3 for want of access rights
};

// What the stand-in for libusb and the virtual bus tell each other: a head, and the bytes that it announces.
struct UsbPacket {
    enum Kind : uint32_t {
        Attached,  // bus: the device `address` has come; its description follows
        Detached,  // bus: it has left
        Listed,    // bus: these were all devices that a program finds when it comes
        Submitted, // program: a transfer; what it writes follows
        Cancelled, // program: wants the transfer back
        Cleared,   // program: the stalled endpoint may go on
        Completed, // bus: the transfer has ended; what it has read follows
        Asked,     // bus: has the program dealt with all that it was told?
        Rested,    // program: yes
    };

    Kind kind;
    uint32_t address = 0;
    uint32_t port = 0; // of a device that is attached
    uint64_t transfer = 0;
    uint32_t endpoint = 0;
    uint32_t length = 0;  // submitted: bytes wanted; completed: bytes that went over
    uint32_t timeout = 0; // in milliseconds; 0: none
    int32_t status = 0;   // as in libusb_transfer_status
    uint32_t size = 0;    // of the bytes that follow
};

// Both return false when the other side has gone.

inline bool sendPacket(int socket, UsbPacket packet, const void *bytes = nullptr, size_t size = 0) {
    packet.size = size;
    std::string message(reinterpret_cast<const char *>(&packet), sizeof packet);
    message.append(static_cast<const char *>(bytes), size);
    for (size_t sent = 0; sent < message.size();) {
        const ssize_t count = ::send(socket, message.data() + sent, message.size() - sent, MSG_NOSIGNAL);
        if (count < 0 && errno != EINTR)
            return false;
        sent += count > 0 ? count : 0;
    }
    return true;
}

inline bool receivePacket(int socket, UsbPacket &packet, std::string &bytes) {
    const auto receive = [&](void *data, size_t size) {
        for (size_t received = 0; received < size;) {
            const ssize_t count = ::recv(socket, static_cast<char *>(data) + received, size - received, MSG_WAITALL);
            if (count == 0 || (count < 0 && errno != EINTR))
                return false;
            received += count > 0 ? count : 0;
        }
        return true;
    };
    if (!receive(&packet, sizeof packet))
        return false;
    bytes.resize(packet.size);
    return receive(bytes.data(), bytes.size());
}
