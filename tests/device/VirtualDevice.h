#pragma once

#include "device/VirtualBus.h"

// The Velmora, as a program finds it on the bus:
//
//     VirtualBus bus;
//     VirtualDevice device(bus);
//     device.plug();
//     device.sendLine("AOA_HANDSHAKE_FROM_ANDROID:Ready");
//     EXPECT_TRUE(device.expect("AOA_HANDSHAKE_FROM_MAC:Ready"));
class VirtualDevice : public UsbDevice {
public:
    static const UsbDescription velmora; // (0x2207, 0x0013)

    explicit VirtualDevice(VirtualBus &bus) : UsbDevice(bus, velmora) {}
    ~VirtualDevice() override { unplug(); }

    void sendLine(const QByteArray &line) { send(line + '\n'); }

    // Waits until a line from the program holds `text`. Each line counts for one call.
    bool expect(const QByteArray &text, std::chrono::duration<double> patience = std::chrono::seconds(10));

protected:
    void opened() override { unfinished.clear(); }
    void received(const QByteArray &bytes) override;

private:
    QByteArray unfinished; // the last line, as far as it has come
    QList<QByteArray> lines;
};
