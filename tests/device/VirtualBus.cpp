/*
 * Plays the USB hardware: a thread lets programs in at a local socket, turns their packets into
 * transfers on virtual devices and reports how these end. A submitted transfer goes through
 * handle() to the device's submit(), may wait in one of its queues, and leaves through end(),
 * which sends the Completed packet. Tests act on the same devices from other threads, so the
 * recursive mutex of the bus guards them all. Deadlines and writes that fall due are dealt with at
 * the start of each round of serve().
 */
#include "device/VirtualBus.h"

#include "support/Patience.h"

#include <algorithm>
#include <atomic>
#include <cstring>

#include <libusb.h>
#include <poll.h>
#include <sys/un.h>
#include <unistd.h>

using namespace std::chrono_literals;
using SteadyClock = std::chrono::steady_clock;

// As the latest possible time, it gives way to any real one in std::min().
static constexpr auto never = SteadyClock::time_point::max();

VirtualBus::VirtualBus() : door(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    // The process number keeps buses of different processes apart, the count those within one
    // process.
    static std::atomic<int> count = 0;
    const QByteArray name = "velmora-usb-" + QByteArray::number(::getpid()) + "-" + QByteArray::number(++count);
    sockaddr_un address{.sun_family = AF_UNIX};
    // The first byte stays NUL, which on Linux makes an abstract address: no file appears and none
    // is left behind. The zeros after the name belong to the address as well, because the whole
    // structure is bound.
    std::memcpy(address.sun_path + 1, name.constData(), name.size());
    if (::bind(door, reinterpret_cast<sockaddr *>(&address), sizeof address) != 0 || ::listen(door, 8) != 0)
        qFatal("The virtual bus has no socket: %s", std::strerror(errno));
    // Set only when the door is listening, so whoever reads the name can connect at once.
    qputenv("VIRTUAL_USB_BUS", name);
    thread = std::thread([this] { serve(); });
}

VirtualBus::~VirtualBus() {
    qunsetenv("VIRTUAL_USB_BUS");
    ::shutdown(door, SHUT_RDWR);
    // The shutdown wakes the poll and makes accept4() fail, which ends serve(). Only after that
    // may the sockets be closed, or their numbers could be reused while the thread still polls
    // them.
    thread.join();
    ::close(door);
    for (const int program : programs)
        ::close(program);
}

void VirtualBus::serve() {
    while (true) {
        // The door has to be the first entry; the check for newcomers below looks at the front.
        std::vector<pollfd> sockets{{.fd = door, .events = POLLIN}};
        SteadyClock::time_point next = never;
        {
            // Held only while the round is prepared. The wait itself is unlocked, so that other
            // threads can plug, send and unplug meanwhile.
            const std::lock_guard lock(mutex);
            const SteadyClock::time_point now = SteadyClock::now();
            for (UsbDevice *device : devices) {
                // Expired transfers and due writes leave before nextEvent() is asked; otherwise a
                // moment already past would keep the wait at zero.
                device->endAll(LIBUSB_TRANSFER_TIMED_OUT, [&](const auto &each) { return each.deadline <= now; });
                device->takeWrites();
                next = std::min(next, device->nextEvent());
            }
            for (const int program : programs)
                sockets.push_back({.fd = program, .events = POLLIN});
        }
        // A time that has passed meanwhile becomes zero rather than negative. A wait of 1500 ms
        // gives 1 second and 500,000,000 nanoseconds; with `never` only a socket ends the wait.
        const auto wait = std::max(next - SteadyClock::now(), SteadyClock::duration(0));
        const timespec timeout{.tv_sec = wait / 1s, .tv_nsec = wait % 1s / 1ns};
        ::ppoll(sockets.data(), sockets.size(), &timeout, nullptr);

        for (const pollfd &socket : sockets)
            if (socket.fd != door && socket.revents)
                hear(socket.fd);
        if (sockets.front().revents) {
            const int program = ::accept4(door, nullptr, nullptr, SOCK_CLOEXEC);
            // This is how the destructor ends the thread.
            if (program < 0)
                return;
            welcome(program);
        }
    }
}

// Joining the list and showing the devices happen under one lock, so a device plugged in at the
// same moment is announced exactly once.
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
    // Read before locking, since it blocks until the whole packet is there.
    const bool isThere = receivePacket(program, packet, bytes);
    const std::lock_guard lock(mutex);
    if (isThere)
        handle(program, packet, bytes);
    else
        dismiss(program);
}

void VirtualBus::handle(int program, const UsbPacket &packet, const std::string &bytes) {
    // Each attachment has a new address, so a packet meant for an earlier one doesn't reach the
    // device after it has returned.
    const auto device = std::find_if(devices.begin(), devices.end(),
                                     [&](const UsbDevice *each) { return each->address == packet.address; });
    switch (packet.kind) {
    case UsbPacket::Submitted:
        if (device != devices.end())
            (*device)->submit({program, packet, packet.timeout ? SteadyClock::now() + packet.timeout * 1ms : never},
                              QByteArray::fromStdString(bytes));
        else
            tell(program,
                 {.kind = UsbPacket::Completed, .transfer = packet.transfer, .status = LIBUSB_TRANSFER_NO_DEVICE});
        break;
    case UsbPacket::Cancelled:
        // Both the program and its number for the transfer must match, as two programs may use the
        // same number. A transfer that has already ended is no longer in a queue and gets no
        // second answer.
        for (UsbDevice *each : devices)
            each->endAll(LIBUSB_TRANSFER_CANCELLED, [&](const UsbDevice::Transfer &waiting) {
                return waiting.program == program && waiting.packet.transfer == packet.transfer;
            });
        break;
    case UsbPacket::Cleared:
        if (device != devices.end())
            (*device)->stalled.removeAll(packet.endpoint);
        break;
    case UsbPacket::Rested:
        restless.removeAll(program);
        changed.notify_all();
        break;
    default:
        break;
    }
}

void VirtualBus::dismiss(int program) {
    // The transfers must go before the socket is closed, or a later answer could reach whoever
    // gets its number next. Answers to a program that has gone simply fail to send.
    for (UsbDevice *device : devices)
        device->endAll(LIBUSB_TRANSFER_CANCELLED, [&](const auto &waiting) { return waiting.program == program; });
    programs.removeAll(program);
    restless.removeAll(program);
    // isAtRest() may be waiting for this very program.
    changed.notify_all();
    ::close(program);
}

void VirtualBus::tell(int program, const UsbPacket &packet, const void *bytes, size_t size) {
    // Counts only news about devices and transfers. The Asked packet is sent without it, since
    // asking would otherwise count as something new.
    ++told;
    sendPacket(program, packet, bytes, size);
}

// True only if nothing was told since the previous call. If `told` was 3 at the last call and is 5
// now, this call gives false and notes 5; the next gives true if it is still 5, all programs have
// answered and no read is half done.
bool VirtualBus::isAtRest() {
    std::unique_lock lock(mutex);
    const int now = told;
    restless = programs;
    for (const int program : programs)
        sendPacket(program, {.kind = UsbPacket::Asked});
    // The wait gives up one level of the lock, which the bus thread needs to take in the answers.
    // A caller must therefore not hold the mutex itself.
    const bool haveAnswered = changed.wait_for(lock, patience, [this] { return restless.isEmpty(); });
    // The exchange stands first so that the count is noted even when the answer is no.
    return std::exchange(toldBefore, now) == told && haveAnswered &&
           std::ranges::none_of(devices, &UsbDevice::hasBytesOnTheirWay);
}

// The top bit of an endpoint tells its direction: 0x81 carries bytes to the program, 0x01 to the
// device.
const UsbDescription UsbDevice::accessory{.vendor = 0x18D1,
                                          .product = 0x2D00,
                                          .manufacturer = "Quelbrin",
                                          .name = "Velmora",
                                          .interfaces = {{0xFF, 0xFF, 0x81, 0x01}},
                                          .interfaceCount = 1,
                                          .accessoryVersion = 2};

// The device is known to the bus from here on but stays invisible until plug(). The bus must
// outlive it.
UsbDevice::UsbDevice(VirtualBus &bus, const UsbDescription &plain, const UsbDescription &switched)
    : bus(bus), plain(plain), switched(switched) {
    const std::lock_guard lock(bus.mutex);
    bus.devices += this;
    changePort();
}

UsbDevice::~UsbDevice() {
    const std::lock_guard lock(bus.mutex);
    // A derived class whose overrides may still be called has to unplug in its own destructor, as
    // AnsweringDevice does; here they are already gone.
    unplug();
    bus.devices.removeAll(this);
}

void UsbDevice::changePort() {
    const std::lock_guard lock(bus.mutex);
    // Programs hear of the new port only when the device is next attached.
    port = ++bus.lastPort;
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

// Keeps a pointer to the description, which must last as long as the attachment. Programs are
// shown the device before opened() runs, so they know it before it can send anything.
void UsbDevice::attach(const UsbDescription &as) {
    description = &as;
    address = ++bus.lastAddress;
    started = SteadyClock::now() + startTime;
    for (const int program : bus.programs)
        show(program);
    if (isAccessory())
        opened();
}

// Transfers end first, then the programs hear that the device has left, and only then is the
// address cleared, since the message needs it. Texts, written bytes and planned faults stay, so a
// test can still read or use them afterwards.
void UsbDevice::detach() {
    endAll(LIBUSB_TRANSFER_NO_DEVICE, [](const Transfer &) { return true; });
    for (const int program : bus.programs)
        bus.tell(program, {.kind = UsbPacket::Detached, .address = address});
    description = nullptr;
    address = 0;
    stalled.clear();
    runs.clear();
    taken = 0;
}

void UsbDevice::show(int program) const {
    if (description)
        bus.tell(program, {.kind = UsbPacket::Attached, .address = address, .port = port}, description,
                 sizeof *description);
}

QList<QByteArray> UsbDevice::accessoryTexts() const {
    const std::lock_guard lock(bus.mutex);
    return texts;
}

void UsbDevice::send(const QByteArray &run) {
    const std::lock_guard lock(bus.mutex);
    if (!description || run.isEmpty())
        return;
    // Without a waiting read the run stays here until one is submitted or the device leaves.
    runs.push_back(run);
    fillReads();
}

QByteArray UsbDevice::takeWritten() {
    const std::lock_guard lock(bus.mutex);
    return std::exchange(written, {});
}

void UsbDevice::failWrite(Fault fault, qsizetype bytes) {
    const std::lock_guard lock(bus.mutex);
    writeFaults.emplace_back(fault, bytes);
}

void UsbDevice::failRead(Fault fault) {
    const std::lock_guard lock(bus.mutex);
    readFaults.push_back(fault);
    // A read that is already waiting fails at once; a write fault waits for the next write.
    fillReads();
}

void UsbDevice::slowDown(std::chrono::milliseconds newStartTime, std::chrono::milliseconds newWriteTime) {
    const std::lock_guard lock(bus.mutex);
    startTime = newStartTime;
    writeTime = newWriteTime;
}

void UsbDevice::holdWrites(bool areHeld) {
    const std::lock_guard lock(bus.mutex);
    areWritesHeld = areHeld;
    takeWrites();
}

UsbDevice::Time UsbDevice::nextEvent() const {
    // Writes are taken in order, so only the first one's due time matters. Held writes have none,
    // but their deadlines still count.
    Time next = writes.isEmpty() || areWritesHeld ? never : writes.constFirst().due;
    for (const Transfer &each : reads + writes + stuck)
        next = std::min(next, each.deadline);
    return next;
}

// Bytes that have been read but not handed over, as by a read that waits for more until its time is up.
bool UsbDevice::hasBytesOnTheirWay() const {
    // A half-filled read without a deadline is left out: it may wait for ever, and the bus would
    // never be at rest.
    return std::ranges::any_of(reads, [](const Transfer &read) { return read.length > 0 && read.deadline != never; });
}

void UsbDevice::submit(Transfer transfer, const QByteArray &data) {
    const uint32_t endpoint = transfer.packet.endpoint;
    // Control transfers work before the switch too; the bulk endpoints exist only while the device
    // is an accessory.
    if (endpoint == 0) {
        control(transfer, data);
    } else if (stalled.contains(endpoint)) {
        end(transfer, LIBUSB_TRANSFER_STALL);
    } else if (isAccessory() && endpoint == accessory.interfaces[0].out) {
        transfer.toWrite = data;
        // With a start time of 500 ms and a write time of 100 ms, a write submitted 200 ms after
        // the device came is due at 600 ms, one submitted at 700 ms is due at 800 ms.
        transfer.due = std::max(started, SteadyClock::now()) + writeTime;
        writes += transfer;
        takeWrites();
    } else if (isAccessory() && endpoint == accessory.interfaces[0].in) {
        reads += transfer;
        fillReads();
    } else {
        end(transfer, LIBUSB_TRANSFER_ERROR);
    }
}

void UsbDevice::control(Transfer &transfer, const QByteArray &data) {
    enum { GetProtocol = 51, SendText = 52, Start = 53 };
    libusb_control_setup setup;
    std::memcpy(&setup, data.constData(), sizeof setup);
    // A device with accessory version 0 stalls these three requests like any unknown one, which
    // tells the program that it can't be switched.
    const bool isKnown = (setup.bmRequestType & LIBUSB_REQUEST_TYPE_VENDOR) && description->accessoryVersion > 0 &&
                         setup.bRequest >= GetProtocol && setup.bRequest <= Start;
    if (!isKnown)
        return end(transfer, LIBUSB_TRANSFER_STALL);

    transfer.length = setup.wLength;
    if (setup.bRequest == GetProtocol) {
        // The version travels as two bytes, the low one first: 2 becomes 02 00.
        transfer.read = QByteArray(1, char(description->accessoryVersion)) + '\0';
    } else if (setup.bRequest == SendText) {
        // Texts may come in any order. If number 3 comes first, the list grows to four places, the
        // others still empty.
        texts.resize(std::max<qsizetype>(texts.size(), setup.wIndex + 1));
        texts[setup.wIndex] = data.constData() + sizeof setup; // up to its closing NUL
    }
    // The transfer is in no queue, so detach() wouldn't end it; the program has to learn of its
    // success before the device leaves.
    end(transfer, LIBUSB_TRANSFER_COMPLETED);
    if (setup.bRequest == Start) {
        detach();
        attach(switched);
    }
}

void UsbDevice::takeWrites() {
    // The condition is checked anew each time because a write can change the queue: a planned
    // Unplug empties it. The current transfer has been taken out beforehand and so isn't ended
    // twice.
    while (!areWritesHeld && !writes.isEmpty() && writes.constFirst().due <= SteadyClock::now()) {
        Transfer next = writes.takeFirst();
        write(next, next.toWrite);
    }
}

void UsbDevice::write(Transfer &transfer, const QByteArray &data) {
    QByteArray part = data;
    if (writeFaults.isEmpty()) {
        transfer.length = part.size();
        end(transfer, LIBUSB_TRANSFER_COMPLETED);
    } else {
        const auto [fault, most] = writeFaults.takeFirst();
        // After failWrite(Fault::Error, 3), a write of 10 bytes reports 3 and hands just those to
        // the device.
        part.truncate(most);
        transfer.length = part.size();
        fail(transfer, fault);
    }
    written += part;
    // Comes after the transfer has ended, so the program hears of its write before any answer that
    // the device gives to it.
    received(part);
}

void UsbDevice::fillReads() {
    // Planned faults go before data, one for each read; the runs stay for later reads.
    while (!reads.isEmpty() && !readFaults.isEmpty())
        fail(reads.takeFirst(), readFaults.takeFirst());

    while (!reads.isEmpty() && !runs.isEmpty()) {
        Transfer &read = reads.first();
        const QByteArray &run = runs.constFirst();
        // A run of 1000 bytes fills a read of 600, which ends; the next read gets the other 400
        // and ends with the run, as 1000 is no multiple of 512. A run of 1024 leaves a read of
        // 2048 open for the next run.
        const qsizetype count = std::min(run.size() - taken, read.packet.length - read.length);
        read.read.append(run.constData() + taken, count);
        read.length += count;
        taken += count;

        // Both are worked out before the run is removed, since `run` refers into the list.
        const bool isRunOver = taken == run.size();
        const bool isLastPacketFull = run.size() % UsbDescription::packetSize == 0;
        if (isRunOver) {
            runs.removeFirst();
            taken = 0;
        }
        if ((isRunOver && !isLastPacketFull) || read.length == read.packet.length)
            end(reads.takeFirst(), LIBUSB_TRANSFER_COMPLETED);
    }
}

void UsbDevice::fail(const Transfer &transfer, Fault fault) {
    if (fault == Fault::TimeOut) {
        // No answer goes out now; the transfer ends when its deadline passes, the program cancels
        // it or the device leaves.
        stuck += transfer;
        return;
    }
    // The values of Fault are the statuses themselves, so they can be passed on as they are.
    end(transfer, int(fault));
    if (fault == Fault::Stall)
        stalled += transfer.packet.endpoint;
    if (fault == Fault::Unplug)
        detach();
}

// Doesn't take the transfer out of a queue; callers do that, so that each transfer is answered
// once.
void UsbDevice::end(const Transfer &transfer, int status) {
    const UsbPacket packet{.kind = UsbPacket::Completed,
                           .transfer = transfer.packet.transfer,
                           .length = uint32_t(transfer.length),
                           .status = status};
    bus.tell(transfer.program, packet, transfer.read.constData(), transfer.read.size());
}

// Ends the transfers under way that meet the condition.
void UsbDevice::endAll(int status, const std::function<bool(const Transfer &)> &condition) {
    // end() only sends and leaves the lists alone, so it may be called while they are being
    // filtered.
    for (QList<Transfer> *transfers : {&reads, &writes, &stuck})
        transfers->removeIf([&](const Transfer &each) {
            if (!condition(each))
                return false;
            end(each, status);
            return true;
        });
}
