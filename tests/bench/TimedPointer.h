#pragma once

#include "bench/Compare.h"
#include "device/VirtualDevice.h"
#include "Platform/X11Connection.h"

// The desktop's pointer, as a device moves it.
struct TimedPointer {
    // The program notices when the device has rested a moment.
    void moveToTheLeft() const {
        xcb_warp_pointer(x11, XCB_NONE, x11.root(), 0, 0, 0, 0, 0, 0);
        x11.sync();
    }

    // One step to the right: the milliseconds from the bus to the pointer.
    double move() const {
        const int before = position();
        const double time = millisecondsOf([&] {
            device.sendLine(R"({"method":"update","dataType":"MouseData","action":"MOVE:1,0"})");
            while (position() == before) {
            }
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(8));
        return time;
    }

    int position() const { return x11.answer(xcb_query_pointer_reply, xcb_query_pointer(x11, x11.root()))->root_x; }

    VirtualDevice &device;
    const X11Connection x11;
};
