#include "device/VirtualBus.h"

#include <algorithm>
#include <atomic>
#include <cstring>

#include <libusb.h>
#include <poll.h>
#include <sys/un.h>
#include <unistd.h>

using namespace std::chrono_literals;
using SteadyClock = std::chrono::steady_clock;

VirtualBus::VirtualBus() : door(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    static std::atomic<int> count = 0;
    const QByteArray name = "velmora-usb-" + QByteArray::number(::getpid()) + "-" + QByteArray::number(++count);
    sockaddr_un address{.sun_family = AF_UNIX};
    std::memcpy(address.sun_path + 1, name.constData(), name.size());
    if (::bind(door, reinterpret_cast<sockaddr *>(&address), sizeof address) != 0 || ::listen(door, 8) != 0)
        qFatal("The virtual bus has no socket: %s", std::strerror(errno));
    qputenv("VIRTUAL_USB_BUS", name);
    thread = std::thread([this] { serve(); });
}

VirtualBus::~VirtualBus() {
    qunsetenv("VIRTUAL_USB_BUS");
    ::shutdown(door, SHUT_RDWR);
    thread.join();
    ::close(door);
    for (const int program : programs)
        ::close(program);
}

void VirtualBus::serve() {
    while (true) {
        std::vector<pollfd> sockets{{.fd = door, .events = POLLIN}};
        SteadyClock::time_point next = SteadyClock::time_point::max();
        {
            const std::lock_guard lock(mutex);
            const SteadyClock::time_point now = SteadyClock::now();
            for (UsbDevice *device : devices) {
                device->endReads(LIBUSB_TRANSFER_TIMED_OUT, [&](const auto &read) { return read.deadline <= now; });
                for (const UsbDevice::Transfer &read : device->reads)
                    next = std::min(next, read.deadline);
            }
            for (const int program : programs)
                sockets.push_back({.fd = program, .events = POLLIN});
        }
        const auto wait = std::max(next - SteadyClock::now(), SteadyClock::duration(0));
        const timespec timeout{.tv_sec = wait / 1s, .tv_nsec = wait % 1s / 1ns};
        ::ppoll(sockets.data(), sockets.size(), &timeout, nullptr);

        for (const pollfd &socket : sockets)
            if (socket.fd != door && socket.revents)
                hear(socket.fd);
        if (sockets.front().revents) {
            const int program = ::accept4(door, nullptr, nullptr, SOCK_CLOEXEC);
            if (program < 0)
                return;
            welcome(program);
        }
    }
}

void VirtualBus::welcome(int program) {
    const std::lock_guard lock(mutex);
    programs += program;
    for (const UsbDevice *device : devices)
        device->show(program);
    sendPacket(program, {.kind = UsbPacket::Listed});
}

void VirtualBus::hear(int program) {
    UsbPacket packet;
    std::string bytes;
    const bool isThere = receivePacket(program, packet, bytes);
    const std::lock_guard lock(mutex);
    if (isThere)
        return handle(program, packet, bytes);
    for (UsbDevice *device : devices)
        device->endReads(LIBUSB_TRANSFER_CANCELLED, [&](const auto &read) { return read.program == program; });
    programs.removeAll(program);
    ::close(program);
}

void VirtualBus::handle(int program, const UsbPacket &packet, const std::string &bytes) {
    if (packet.kind == UsbPacket::Cancelled) {
        for (UsbDevice *device : devices)
            device->endReads(LIBUSB_TRANSFER_CANCELLED, [&](const auto &read) {
                return read.program == program && read.packet.transfer == packet.transfer;
            });
        return;
    }
    for (UsbDevice *device : devices) {
        if (device->address != packet.address)
            continue;
        if (packet.kind == UsbPacket::Cleared)
            device->stalled.removeAll(packet.endpoint);
        else
            device->submit(
                {program, packet, QByteArray::fromStdString(bytes),
                 packet.timeout ? SteadyClock::now() + packet.timeout * 1ms : SteadyClock::time_point::max()});
        return;
    }
    sendPacket(program,
               {.kind = UsbPacket::Completed, .transfer = packet.transfer, .status = LIBUSB_TRANSFER_NO_DEVICE});
}

const UsbDescription UsbDevice::accessory{.vendor = 0x18D1,
                                          .product = 0x2D00,
                                          .manufacturer = "Quelbrin",
                                          .name = "Velmora",
                                          .interfaces = {{0xFF, 0xFF, 0x81, 0x01}},
                                          .interfaceCount = 1,
                                          .accessoryVersion = 2};

UsbDevice::UsbDevice(VirtualBus &bus, const UsbDescription &plain, const UsbDescription &switched)
    : bus(bus), plain(plain), switched(switched) {
    const std::lock_guard lock(bus.mutex);
    bus.devices += this;
}

UsbDevice::~UsbDevice() {
    const std::lock_guard lock(bus.mutex);
    unplug();
    bus.devices.removeAll(this);
}

void UsbDevice::plug() {
    const std::lock_guard lock(bus.mutex);
    if (!description)
        attach(plain);
}

void UsbDevice::unplug() {
    const std::lock_guard lock(bus.mutex);
    if (description)
        detach();
}

void UsbDevice::attach(const UsbDescription &as) {
    description = &as;
    address = ++bus.lastAddress;
    for (const int program : bus.programs)
        show(program);
    if (isAccessory())
        opened();
}

void UsbDevice::detach() {
    endReads(LIBUSB_TRANSFER_NO_DEVICE, [](const Transfer &) { return true; });
    for (const int program : bus.programs)
        sendPacket(program, {.kind = UsbPacket::Detached, .address = address});
    description = nullptr;
    address = 0;
    runs.clear();
    taken = 0;
    mostReads = 0;
    stalled.clear();
    bus.changed.notify_all();
}

void UsbDevice::show(int program) const {
    if (description)
        sendPacket(program, {.kind = UsbPacket::Attached, .address = address}, description, sizeof *description);
}

QList<QByteArray> UsbDevice::accessoryTexts() const {
    const std::lock_guard lock(bus.mutex);
    return texts;
}

void UsbDevice::send(const QByteArray &run) {
    const std::lock_guard lock(bus.mutex);
    if (!description || run.isEmpty())
        return;
    runs.push_back(run);
    read();
}

bool UsbDevice::waitUntilRead() {
    std::unique_lock lock(bus.mutex);
    return bus.changed.wait_for(lock, 10s,
                                [this] { return runs.empty() && mostReads > 0 && reads.size() == mostReads; });
}

QByteArray UsbDevice::takeWritten() {
    const std::lock_guard lock(bus.mutex);
    return std::exchange(written, {});
}

void UsbDevice::failWrite(Fault fault, qsizetype bytes) {
    const std::lock_guard lock(bus.mutex);
    writeFailures.push_back({fault, bytes});
}

void UsbDevice::failRead(Fault fault) {
    const std::lock_guard lock(bus.mutex);
    readFailures.push_back({fault, 0});
    read();
}

void UsbDevice::submit(const Transfer &transfer) {
    const uint32_t endpoint = transfer.packet.endpoint;
    if (endpoint == 0) {
        control(transfer);
    } else if (stalled.contains(endpoint)) {
        end(transfer, LIBUSB_TRANSFER_STALL);
    } else if (isAccessory() && endpoint == accessory.interfaces[0].out) {
        write(transfer);
    } else if (isAccessory() && endpoint == accessory.interfaces[0].in) {
        reads.push_back(transfer);
        mostReads = std::max(mostReads, reads.size());
        read();
        bus.changed.notify_all();
    } else {
        end(transfer, LIBUSB_TRANSFER_ERROR);
    }
}

void UsbDevice::control(const Transfer &transfer) {
    enum { GetProtocol = 51, SendText = 52, Start = 53 };
    libusb_control_setup setup;
    std::memcpy(&setup, transfer.bytes.constData(), sizeof setup);
    const bool isVendors = (setup.bmRequestType & 0x7F) == LIBUSB_REQUEST_TYPE_VENDOR;
    if (!isVendors || description->accessoryVersion == 0) {
        end(transfer, LIBUSB_TRANSFER_STALL);
    } else if (setup.bRequest == GetProtocol) {
        const char version[] = {char(description->accessoryVersion), 0};
        end(transfer, LIBUSB_TRANSFER_COMPLETED, sizeof version, QByteArray(version, sizeof version));
    } else if (setup.bRequest == SendText) {
        texts.resize(std::max<qsizetype>(texts.size(), setup.wIndex + 1));
        texts[setup.wIndex] = transfer.bytes.constData() + sizeof setup;
        end(transfer, LIBUSB_TRANSFER_COMPLETED, setup.wLength);
    } else if (setup.bRequest == Start) {
        end(transfer, LIBUSB_TRANSFER_COMPLETED);
        detach();
        attach(switched);
    } else {
        end(transfer, LIBUSB_TRANSFER_STALL);
    }
}

void UsbDevice::write(const Transfer &transfer) {
    if (writeFailures.empty()) {
        end(transfer, LIBUSB_TRANSFER_COMPLETED, transfer.bytes.size());
        take(transfer.bytes);
        return;
    }
    const auto [fault, bytes] = writeFailures.front();
    writeFailures.pop_front();
    const QByteArray part = transfer.bytes.first(std::min(bytes, transfer.bytes.size()));
    fail(transfer, fault, part.size());
    take(part);
}

void UsbDevice::take(const QByteArray &bytes) {
    written += bytes;
    received(bytes);
}

// Fills the waiting reads as far as there are runs.
void UsbDevice::read() {
    while (!reads.empty() && !readFailures.empty()) {
        const Transfer read = reads.front();
        const Failure failure = readFailures.front();
        reads.pop_front();
        readFailures.pop_front();
        fail(read, failure.fault, 0);
    }
    while (!reads.empty() && !runs.empty()) {
        Transfer &read = reads.front();
        const QByteArray &run = runs.front();
        const qsizetype count = std::min(run.size() - taken, read.packet.length - read.bytes.size());
        read.bytes.append(run.constData() + taken, count);
        taken += count;

        const bool isRunOver = taken == run.size();
        const bool endsRead = isRunOver && run.size() % UsbDescription::packetSize != 0;
        if (isRunOver) {
            runs.pop_front();
            taken = 0;
        }
        if (endsRead || read.bytes.size() == read.packet.length) {
            end(read, LIBUSB_TRANSFER_COMPLETED, read.bytes.size(), read.bytes);
            reads.pop_front();
        }
    }
}

void UsbDevice::fail(const Transfer &transfer, Fault fault, qsizetype length) {
    end(transfer, int(fault), length);
    if (fault == Fault::Stall)
        stalled += transfer.packet.endpoint;
    if (fault == Fault::Unplug)
        detach();
}

void UsbDevice::end(const Transfer &transfer, int status, qsizetype length, const QByteArray &bytes) {
    const UsbPacket packet{.kind = UsbPacket::Completed,
                           .transfer = transfer.packet.transfer,
                           .length = uint32_t(length),
                           .status = status};
    sendPacket(transfer.program, packet, bytes.constData(), bytes.size());
}

template <class Condition>
void UsbDevice::endReads(int status, const Condition &condition) {
    for (auto read = reads.begin(); read != reads.end();) {
        if (condition(*read)) {
            end(*read, status, read->bytes.size(), read->bytes);
            read = reads.erase(read);
        } else {
            ++read;
        }
    }
}
