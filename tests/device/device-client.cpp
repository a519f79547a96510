// A small program on the other side of the cable, for the tests of with-device. It switches the device into accessory
// mode, shakes hands, introduces the computer, and writes what follows "Echo ".

#include <libusb.h>

#include <csignal>
#include <cstdio>
#include <string>
#include <thread>

namespace {

volatile std::sig_atomic_t isEnding = false;

bool write(libusb_device_handle *device, std::string line) {
    line += '\n';
    return libusb_bulk_transfer(device, 0x01, reinterpret_cast<unsigned char *>(line.data()), line.size(), nullptr,
                                1500) == LIBUSB_SUCCESS;
}

// Talks with the device until it has gone, or this program is to end.
void talk(libusb_device_handle *device) {
    libusb_claim_interface(device, 0);
    write(device, "MAC_APP_STARTED");
    int error = LIBUSB_SUCCESS;
    while (!isEnding && error != LIBUSB_ERROR_NO_DEVICE) {
        unsigned char bytes[16384];
        int count = 0;
        error = libusb_bulk_transfer(device, 0x81, bytes, sizeof bytes, &count, 10);
        const std::string line(bytes, bytes + count);
        std::fputs(line.c_str(), stdout);
        if (line == "AOA_HANDSHAKE_FROM_ANDROID:Ready\n")
            write(device, "AOA_HANDSHAKE_FROM_MAC:Ready");
        if (line.find("DeviceIdentity") != std::string::npos)
            write(device, R"({"dataType":"ConnectedData"})");
        if (line.find("Echo ") == 0)
            write(device, line.substr(5, line.size() - 6));
    }
    if (isEnding)
        write(device, R"({"dataType":"HostClosingData","hostClosing":true})");
}

} // namespace

int main() {
    std::signal(SIGTERM, [](int) { isEnding = true; });
    libusb_context *usb;
    libusb_init(&usb);
    while (!isEnding) {
        if (libusb_device_handle *device = libusb_open_device_with_vid_pid(usb, 0x2207, 0x0013)) {
            libusb_control_transfer(device, 0x40, 53, 0, 0, nullptr, 0, 1000);
            libusb_close(device);
        }
        if (libusb_device_handle *device = libusb_open_device_with_vid_pid(usb, 0x18D1, 0x2D00)) {
            talk(device);
            libusb_close(device);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    libusb_exit(usb);
}
