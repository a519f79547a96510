#pragma once

#include "device/VirtualBus.h"
#include "support/Patience.h"

#include <QJsonObject>

#include <functional>

// The Velmora, as a program finds it on the bus. It answers nothing by itself but USB requests:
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

    // After the line "IMAGE_READY" the bytes of the picture that the program has announced are no lines.
    virtual void sendLine(const QByteArray &line);

    // Waits until a line from the program holds `text`. Each line counts for one call.
    bool expect(const QByteArray &text, std::chrono::duration<double> longest = patience);

    // Hears every line that the program writes.
    std::function<void(const QByteArray &line)> onLine = [](const QByteArray &) {};

protected:
    void opened() override;
    void received(const QByteArray &bytes) override;

    // Whether the next bytes are no lines.
    bool isInStream() const { return streamLength > 0; }

    virtual void lineReceived(const QByteArray &) {}
    virtual void pictureReceived(const QJsonObject &, const QByteArray &) {}

private:
    void read(const QByteArray &line);

    QByteArray unread;
    QJsonObject announced;      // the header of a picture
    qsizetype streamLength = 0; // how many of the next bytes are no lines
    QList<QByteArray> lines;    // that were not expected yet
};
