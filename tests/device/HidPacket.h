#pragma once

#include <cstdint>

// What the stand-in for hidapi asks the virtual mouse controller, and what that answers. Each question has a connection
// of its own to the socket "door" in the folder $VIRTUAL_HID.
struct HidPacket {
    enum Call : uint8_t { List, Open, Write, Read, SendFeature, GetFeature };

    // What `List` answers, one after another.
    struct Interface {
        uint32_t node; // as in /dev/hidraw3; never given twice
        uint16_t vendor, product, usagePage;
        bool isOnBluetooth = false;
    };

    Call call;
    uint32_t node = 0;
    int32_t size = 0; // of `bytes`; in an answer -1 for a failure
    char bytes[512] = {};
};
