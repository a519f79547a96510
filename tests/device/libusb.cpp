// libusb-1.0 with a virtual bus behind it. A program that loads this library in place of the system's sees the devices
// on the VirtualBus that it runs under, and none without one.

#include "device/UsbPacket.h"

#include <libusb.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

#include <sys/un.h>
#include <unistd.h>

using SteadyClock = std::chrono::steady_clock;

// Counted by references: the context's list holds the first one, and handles, lists given to the
// program and queued events add theirs. isAttached is atomic because the receiver thread clears it
// while callers read it without the context's mutex.
struct libusb_device {
    libusb_context *const context;
    const uint32_t address, port;
    const UsbDescription description;
    std::atomic<bool> isAttached = true;
    std::atomic<int> references = 1;
};

// Holds a reference to its device, so the description stays readable after the device has been
// detached, until libusb_close.
struct libusb_device_handle {
    libusb_device *const device;
    std::map<int, int> claimed; // interfaces, and the sockets that keep other programs from them
};

namespace {

// The id is set by submit() and cleared by tell(), not by end(). A transfer whose end is still
// queued therefore counts as under way.
struct Transfer : libusb_transfer {
    std::atomic<uint64_t> id = 0; // 0: not under way
};

// Something that the program is told when it handles events: a transfer has ended, or a device has come or gone.
struct Event {
    // Either a transfer or a device is set, never both. An event with a device owns a reference to
    // it.
    Transfer *transfer = nullptr;
    libusb_device *device = nullptr;
    libusb_hotplug_event change = LIBUSB_HOTPLUG_EVENT_DEVICE_ARRIVED;
};

} // namespace

// Two sides meet here. The receiver thread reads packets from the bus, updates the state below and
// queues events, but runs no callback. A thread of the program in handleEvents() takes the events
// out and runs the callbacks through tell(). A transfer goes from submit() into underWay, from
// there through end() into events, and is over when tell() clears its id.
struct libusb_context {
    ~libusb_context();
    bool connect();

    int submit(Transfer &transfer);
    int cancel(const Transfer &transfer);
    void send(const UsbPacket &packet);
    void close(libusb_device_handle *handle);

    // Runs the callbacks of what has happened. Waits for that until `deadline`, or until `isDone`.
    void handleEvents(SteadyClock::time_point deadline, const std::function<bool()> &isDone);
    // Whether the caller is in a callback, where it may not wait for anything.
    bool isHandlingEvents();

    std::mutex mutex; // for all below
    // Serves all waiters, each with its own condition, so it takes notify_all: a single wake-up
    // could reach a thread that waits for something else.
    std::condition_variable changed;
    std::deque<libusb_device *> devices;
    libusb_hotplug_callback_fn listener = nullptr; // hears of every device that comes or goes
    void *listenerData = nullptr;
    bool isInterrupted = false;

private:
    void receive();
    void take(const UsbPacket &packet, const std::string &bytes);
    void end(uint64_t id, int status, uint32_t length, const std::string &bytes);
    void detach(uint32_t address);
    void tell(std::unique_lock<std::mutex> &lock, const Event &event);

    std::map<uint64_t, Transfer *> underWay;
    uint64_t lastTransfer = 0;
    std::deque<Event> events;
    bool isListed = false;
    std::thread::id handler; // the one thread that handles events at the moment
    // Lets a waiting thread notice that a round has ended even if another handler has started the
    // next one before it wakes.
    int rounds = 0;          // of handling events, so far
    bool isInCallback = false;
    // Set when the bus asks. The thread that handles events answers with Rested once it has
    // nothing left to do.
    bool isAsked = false; // whether the program is at rest

    // The receiver never takes this lock, so it can go on reading while a sender is stuck in a
    // full socket.
    std::mutex sending; // keeps packets whole; locked before `mutex`, never after it
    int socket = -1;
    std::thread receiver;
};

// Connects to the bus and waits until it has told all its devices.
bool libusb_context::connect() {
    // Without a bus there is neither socket nor receiver, and the context works with an empty
    // device list.
    const char *name = std::getenv("VIRTUAL_USB_BUS");
    if (!name)
        return true;
    sockaddr_un address{.sun_family = AF_UNIX};
    // The first byte stays zero, which makes this an abstract name without a file. The address is
    // passed at full size, so the zeros after the name belong to it too.
    std::strncpy(address.sun_path + 1, name, sizeof address.sun_path - 2);
    socket = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (::connect(socket, reinterpret_cast<sockaddr *>(&address), sizeof address) != 0)
        return false;

    // A new thread inherits the mask of its creator, so the signals are blocked just around the
    // start and restored afterwards.
    sigset_t all, before;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before); // the program's signals go to the program's threads
    receiver = std::thread([this] { receive(); });
    pthread_sigmask(SIG_SETMASK, &before, nullptr);

    std::unique_lock lock(mutex);
    // Otherwise a first libusb_get_device_list could miss devices. The wait also ends if the bus
    // goes away early, as receive() then sets isListed itself.
    changed.wait(lock, [this] { return isListed; });
    return true;
}

libusb_context::~libusb_context() {
    // The shutdown wakes the receiver from its blocking read. It must be joined before anything is
    // released, since it uses all the members.
    if (receiver.joinable()) {
        ::shutdown(socket, SHUT_RDWR);
        receiver.join();
    }
    if (socket >= 0)
        ::close(socket);
    // The receiver has detached every device before it ended, so their references now sit in these
    // events. Events of transfers have a null device, which libusb_unref_device ignores.
    for (const Event &event : events)
        libusb_unref_device(event.device);
    for (libusb_device *device : devices)
        libusb_unref_device(device);
}

void libusb_context::receive() {
    UsbPacket packet;
    std::string bytes;
    while (receivePacket(socket, packet, bytes)) {
        const std::lock_guard lock(mutex);
        take(packet, bytes);
        changed.notify_all();
    }

    // Detaching ends the transfers under way with NO_DEVICE, so that threads waiting for them
    // return.
    const std::lock_guard lock(mutex); // the bus itself has gone
    while (!devices.empty())
        detach(devices.front()->address);
    isListed = true;
    changed.notify_all();
}

// The caller holds `mutex` and notifies the waiters afterwards.
void libusb_context::take(const UsbPacket &packet, const std::string &bytes) {
    switch (packet.kind) {
    case UsbPacket::Attached: {
        UsbDescription description;
        std::memcpy(&description, bytes.data(), sizeof description);
        devices.push_back(new libusb_device{this, packet.address, packet.port, description});
        // Devices told before Listed are only put into the list; later ones are announced as well.
        // The event takes a reference of its own, because the device may be detached before the
        // event is handled.
        if (isListed)
            events.push_back({.device = libusb_ref_device(devices.back())});
        break;
    }
    case UsbPacket::Detached:
        detach(packet.address);
        break;
    case UsbPacket::Listed:
        isListed = true;
        break;
    case UsbPacket::Completed:
        end(packet.transfer, packet.status, packet.length, bytes);
        break;
    case UsbPacket::Asked:
        // Only noted here: whether there is still something to do is decided in handleEvents(). If
        // nobody handles events now, the question waits for the next who does.
        isAsked = true;
        break;
    default:
        break;
    }
}

// Moves a transfer from underWay to events, with its result filled in. The caller holds `mutex`.
void libusb_context::end(uint64_t id, int status, uint32_t length, const std::string &bytes) {
    const auto found = underWay.find(id);
    if (found == underWay.end()) // its handle was closed meanwhile
        return;
    Transfer *transfer = found->second;
    underWay.erase(found);
    transfer->status = libusb_transfer_status(status);
    transfer->actual_length = int(length);
    // The buffer of a control transfer begins with the 8 bytes of the setup packet, and the data
    // read goes behind them.
    if (!bytes.empty())
        std::memcpy(transfer->buffer + (transfer->endpoint == 0 ? LIBUSB_CONTROL_SETUP_SIZE : 0), bytes.data(),
                    bytes.size());
    events.push_back({.transfer = transfer});
}

// The caller holds `mutex`, and the address must be that of a device in the list.
void libusb_context::detach(uint32_t address) {
    const auto found = std::find_if(devices.begin(), devices.end(), [&](auto *one) { return one->address == address; });
    libusb_device *device = *found;
    devices.erase(found);
    device->isAttached = false;
    // Goes through a copy, because end() erases from underWay.
    for (const auto &[id, transfer] : std::map(underWay))
        if (transfer->dev_handle->device == device)
            end(id, LIBUSB_TRANSFER_NO_DEVICE, 0, {});
    // The list's reference passes to the event, and tell() drops it. The event comes after those
    // of the device's transfers, so the program hears of their end first.
    events.push_back({.device = device, .change = LIBUSB_HOTPLUG_EVENT_DEVICE_LEFT});
}

int libusb_context::submit(Transfer &transfer) {
    const libusb_device &device = *transfer.dev_handle->device;
    const bool isControl = transfer.endpoint == 0;
    // Endpoint 0 says nothing about the direction of a control transfer; the top bit of the first
    // setup byte does. 0xC0 is a read, 0x40 a write.
    const bool isRead = (isControl ? transfer.buffer[0] : transfer.endpoint) & LIBUSB_ENDPOINT_IN;
    UsbPacket packet{.kind = UsbPacket::Submitted,
                     .address = device.address,
                     .endpoint = transfer.endpoint,
                     .length = uint32_t(transfer.length),
                     .timeout = transfer.timeout};

    // Held until the packet is out, so that a cancel() from another thread cannot reach the bus
    // before the submission it refers to.
    const std::lock_guard sendingLock(sending);
    {
        const std::lock_guard lock(mutex);
        // Stays so until tell() has cleared the id, which it does before the callback, so a
        // callback may submit its transfer again.
        if (transfer.id != 0)
            return LIBUSB_ERROR_BUSY;
        // Checked under the same lock under which detach() clears it: a transfer is either refused
        // here or already in underWay when detach() looks for it.
        if (!device.isAttached)
            return LIBUSB_ERROR_NO_DEVICE;
        // Counting starts at 1, which leaves 0 to mean that a transfer is not under way.
        packet.transfer = transfer.id = ++lastTransfer;
        underWay.emplace(transfer.id, &transfer);
    }
    // A write sends its whole buffer, setup packet included. A control read of 18 bytes has length
    // 26 but sends only the 8 of its setup, and a bulk read sends nothing.
    const size_t written = !isRead ? transfer.length : isControl ? LIBUSB_CONTROL_SETUP_SIZE : 0;
    sendPacket(socket, packet, transfer.buffer, written);
    return LIBUSB_SUCCESS;
}

// Only asks the bus. The transfer stays in underWay, and its buffer in use, until its end arrives
// like any other.
int libusb_context::cancel(const Transfer &transfer) {
    const std::lock_guard sendingLock(sending);
    UsbPacket packet{.kind = UsbPacket::Cancelled};
    {
        const std::lock_guard lock(mutex);
        // Also the case for a transfer that has ended but whose event is still queued.
        if (!underWay.contains(transfer.id))
            return LIBUSB_ERROR_NOT_FOUND;
        packet.transfer = transfer.id;
    }
    sendPacket(socket, packet);
    return LIBUSB_SUCCESS;
}

void libusb_context::send(const UsbPacket &packet) {
    const std::lock_guard sendingLock(sending);
    sendPacket(socket, packet);
}

// Afterwards no callback of the handle's transfers runs.
void libusb_context::close(libusb_device_handle *handle) {
    std::deque<uint64_t> abandoned;
    {
        std::unique_lock lock(mutex);
        // A callback on another thread may still be using the handle. A callback that closes the
        // handle itself must not wait here, as it would wait for its own end.
        changed.wait(lock, [this] { return !isInCallback || handler == std::this_thread::get_id(); });
        std::erase_if(events,
                      [&](const Event &event) { return event.transfer && event.transfer->dev_handle == handle; });
        std::erase_if(underWay, [&](const auto &entry) {
            const bool isOfHandle = entry.second->dev_handle == handle;
            if (isOfHandle)
                abandoned.push_back(entry.first);
            return isOfHandle;
        });
    }
    // Sent after `mutex` is released, since send() takes `sending`, which comes first in the
    // order. If a completion arrives all the same, end() no longer finds the transfer and drops
    // it.
    for (const uint64_t transfer : abandoned)
        send({.kind = UsbPacket::Cancelled, .transfer = transfer});
}

// True on the handling thread for the whole of handleEvents(), thus in each callback it runs.
bool libusb_context::isHandlingEvents() {
    const std::lock_guard lock(mutex);
    return handler == std::this_thread::get_id();
}

// `isDone` is called with `mutex` locked, so it must not lock it or call anything that does.
void libusb_context::handleEvents(SteadyClock::time_point deadline, const std::function<bool()> &isDone) {
    std::unique_lock lock(mutex);
    if (handler != std::thread::id()) { // somebody else is at it
        const int round = rounds;
        // Returns after one round of the other thread, even if isDone is still false. Callers who
        // need more call again, and may then become the handler themselves.
        changed.wait_until(lock, deadline, [&] { return rounds != round || isDone(); });
        return;
    }

    handler = std::this_thread::get_id();
    const auto hasNews = [&] { return !events.empty() || isInterrupted || isDone(); };
    // Ends on news or at the deadline. A question from the bus alone is answered, and the wait
    // goes on; if news has come with it, the question is kept until there is none.
    while (changed.wait_until(lock, deadline, [&] { return isAsked || hasNews(); }) && !hasNews()) {
        isAsked = false; // the program asks for more events, and there are none: it is at rest
        // send() locks `sending`, which may not be taken while `mutex` is held. Events can arrive
        // in this gap, so the loop checks again.
        lock.unlock();
        send({.kind = UsbPacket::Rested});
        lock.lock();
    }
    isInterrupted = false;
    // Also runs what is queued during the callbacks. An interruption or a deadline does not cut
    // this short.
    while (!events.empty()) {
        const Event event = events.front();
        events.pop_front();
        tell(lock, event);
    }
    handler = {};
    ++rounds;
    changed.notify_all();
}

// Called and left with `mutex` locked, but lets go of it while a callback runs.
void libusb_context::tell(std::unique_lock<std::mutex> &lock, const Event &event) {
    const auto call = [&](const auto &callback) {
        isInCallback = true;
        // The callback may submit, cancel or close, which all lock `mutex`; it is not recursive.
        lock.unlock();
        const auto result = callback();
        lock.lock();
        isInCallback = false;
        changed.notify_all();
        return result;
    };

    if (event.transfer) {
        // Read before the id is cleared: an awaited transfer lives on the stack of
        // transferAndWait(), which may return as soon as it sees 0.
        const bool isAwaited = !event.transfer->callback;
        event.transfer->id = 0; // whoever waits for it may have thrown it away by the next line
        if (isAwaited)
            return;
        call([&] {
            // Read beforehand, because a callback may free its transfer, and the flags would be
            // gone with it.
            const bool isToBeFreed = event.transfer->flags & LIBUSB_TRANSFER_FREE_TRANSFER;
            event.transfer->callback(event.transfer);
            if (isToBeFreed)
                libusb_free_transfer(event.transfer);
            return 0;
        });
        return;
    }
    if (listener)
        call([&] { return listener(this, event.device, event.change, listenerData); });
    libusb_unref_device(event.device);
}

// What follows is the library as its callers know it.

namespace {

// A cancelled transfer has no case of its own and becomes LIBUSB_ERROR_IO.
int errorOf(libusb_transfer_status status) {
    switch (status) {
    case LIBUSB_TRANSFER_COMPLETED:
        return LIBUSB_SUCCESS;
    case LIBUSB_TRANSFER_TIMED_OUT:
        return LIBUSB_ERROR_TIMEOUT;
    case LIBUSB_TRANSFER_STALL:
        return LIBUSB_ERROR_PIPE;
    case LIBUSB_TRANSFER_NO_DEVICE:
        return LIBUSB_ERROR_NO_DEVICE;
    case LIBUSB_TRANSFER_OVERFLOW:
        return LIBUSB_ERROR_OVERFLOW;
    default:
        return LIBUSB_ERROR_IO;
    }
}

// The waiting thread handles events meanwhile, other people's too.
int transferAndWait(Transfer &transfer) {
    libusb_context &context = *transfer.dev_handle->device->context;
    // Inside a callback this thread is the handler, so nobody else could clear the id and the wait
    // would never end.
    if (context.isHandlingEvents())
        return LIBUSB_ERROR_BUSY;
    if (const int error = context.submit(transfer))
        return error;
    const auto hasEnded = [&] { return transfer.id == 0; };
    // One call may only have dealt with the events of others, hence the loop. The deadline is
    // unlimited because the transfer's own timeout went to the bus, which reports its end.
    while (!hasEnded())
        context.handleEvents(SteadyClock::time_point::max(), hasEnded);
    return errorOf(transfer.status);
}

// A configuration with all that hangs on it.
struct Configuration : libusb_config_descriptor {
    explicit Configuration(const UsbDescription &description);

    libusb_interface interfaces[std::size(UsbDescription().interfaces)] = {};
    libusb_interface_descriptor settings[std::size(UsbDescription().interfaces)] = {};
    libusb_endpoint_descriptor endpoints[std::size(UsbDescription().interfaces)][2] = {};
};

Configuration::Configuration(const UsbDescription &description) : libusb_config_descriptor{} {
    bLength = LIBUSB_DT_CONFIG_SIZE;
    bDescriptorType = LIBUSB_DT_CONFIG;
    bNumInterfaces = description.interfaceCount;
    bConfigurationValue = 1;
    interface = interfaces;
    // interfaceCount may not exceed the size of the description's array, which the arrays here
    // share.
    for (uint32_t number = 0; number < description.interfaceCount; ++number) {
        const UsbDescription::Interface &described = description.interfaces[number];
        for (const int direction : {0, 1})
            endpoints[number][direction] = {.bLength = LIBUSB_DT_ENDPOINT_SIZE,
                                            .bDescriptorType = LIBUSB_DT_ENDPOINT,
                                            .bEndpointAddress = direction == 0 ? described.in : described.out,
                                            .bmAttributes = LIBUSB_TRANSFER_TYPE_BULK,
                                            .wMaxPacketSize = UsbDescription::packetSize};
        settings[number] = {.bLength = LIBUSB_DT_INTERFACE_SIZE,
                            .bDescriptorType = LIBUSB_DT_INTERFACE,
                            .bInterfaceNumber = uint8_t(number),
                            .bNumEndpoints = 2,
                            .bInterfaceClass = described.interfaceClass,
                            .bInterfaceSubClass = described.subclass,
                            .endpoint = endpoints[number]};
        interfaces[number] = {.altsetting = &settings[number], .num_altsetting = 1};
    }
}

} // namespace

int libusb_init(libusb_context **context) {
    auto created = std::make_unique<libusb_context>();
    // On failure the unique_ptr destroys the context, which closes its socket, and the caller's
    // pointer stays untouched.
    if (!created->connect())
        return LIBUSB_ERROR_OTHER;
    *context = created.release();
    return LIBUSB_SUCCESS;
}

void libusb_exit(libusb_context *context) { delete context; }

const char *libusb_error_name(int code) {
    switch (code) {
    case LIBUSB_ERROR_ACCESS:
        return "LIBUSB_ERROR_ACCESS";
    case LIBUSB_ERROR_NO_DEVICE:
        return "LIBUSB_ERROR_NO_DEVICE";
    default:
        return "LIBUSB_ERROR_OTHER";
    }
}

// Devices

ssize_t libusb_get_device_list(libusb_context *context, libusb_device ***list) {
    const std::lock_guard lock(context->mutex);
    const auto &devices = context->devices;
    *list = new libusb_device *[devices.size() + 1]();
    // Each entry carries a reference for the caller. The array has one zeroed entry more than
    // there are devices, and libusb_free_device_list stops there.
    std::transform(devices.begin(), devices.end(), *list, libusb_ref_device);
    return ssize_t(devices.size());
}

// With unrefDevices 0 the references stay with the caller, who must drop them one by one.
void libusb_free_device_list(libusb_device **list, int unrefDevices) {
    for (libusb_device **device = list; unrefDevices && *device; ++device)
        libusb_unref_device(*device);
    delete[] list;
}

libusb_device *libusb_ref_device(libusb_device *device) {
    ++device->references;
    return device;
}

void libusb_unref_device(libusb_device *device) {
    if (device && --device->references == 0)
        delete device;
}

uint8_t libusb_get_bus_number(libusb_device *) { return 1; }
// Each device has a path of a single port, so the array needs room for one number.
int libusb_get_port_numbers(libusb_device *device, uint8_t *numbers, int) {
    numbers[0] = uint8_t(device->port);
    return 1;
}
// Keeps to the range 1 to 127 of USB addresses, while the bus may count on: 127 gives 127, and 128
// gives 1 again. Two devices can thus show the same address.
uint8_t libusb_get_device_address(libusb_device *device) { return 1 + (device->address - 1) % 127; }

// The string indices 1 and 2 must match the order of the texts in
// libusb_get_string_descriptor_ascii.
int libusb_get_device_descriptor(libusb_device *device, libusb_device_descriptor *descriptor) {
    *descriptor = {.bLength = LIBUSB_DT_DEVICE_SIZE,
                   .bDescriptorType = LIBUSB_DT_DEVICE,
                   .bcdUSB = 0x0200,
                   .bMaxPacketSize0 = 64,
                   .idVendor = device->description.vendor,
                   .idProduct = device->description.product,
                   .iManufacturer = 1,
                   .iProduct = 2,
                   .bNumConfigurations = 1};
    return LIBUSB_SUCCESS;
}

int libusb_get_active_config_descriptor(libusb_device *device, libusb_config_descriptor **configuration) {
    *configuration = new Configuration(device->description);
    return LIBUSB_SUCCESS;
}

void libusb_free_config_descriptor(libusb_config_descriptor *configuration) {
    delete static_cast<Configuration *>(configuration);
}

// Handles

int libusb_open(libusb_device *device, libusb_device_handle **handle) {
    if (!device->isAttached)
        return LIBUSB_ERROR_NO_DEVICE;
    // The bus can make a device refuse to open; its error code is passed on as it is.
    if (device->description.openError)
        return device->description.openError;
    *handle = new libusb_device_handle{libusb_ref_device(device), {}};
    return LIBUSB_SUCCESS;
}

libusb_device_handle *libusb_open_device_with_vid_pid(libusb_context *context, uint16_t vendor, uint16_t product) {
    libusb_device **devices;
    libusb_device_handle *handle = nullptr;
    libusb_get_device_list(context, &devices);
    // A failed libusb_open leaves the handle null, so the search goes on to the next device with
    // the same IDs.
    for (libusb_device **device = devices; *device && !handle; ++device)
        if ((*device)->description.vendor == vendor && (*device)->description.product == product)
            libusb_open(*device, &handle);
    libusb_free_device_list(devices, true);
    return handle;
}

void libusb_close(libusb_device_handle *handle) {
    if (!handle)
        return;
    // Comes first: once the context has dropped the transfers of this handle, nothing refers to it
    // and it can be deleted. The device goes last but one, as it leads to the context.
    handle->device->context->close(handle);
    for (const auto &[number, lock] : handle->claimed)
        ::close(lock);
    libusb_unref_device(handle->device);
    delete handle;
}

libusb_device *libusb_get_device(libusb_device_handle *handle) { return handle->device; }

int libusb_get_string_descriptor_ascii(libusb_device_handle *handle, uint8_t index, unsigned char *text, int size) {
    const UsbDescription &description = handle->device->description;
    const char *texts[] = {"", description.manufacturer, description.name};
    if (index == 0 || index >= std::size(texts) || size <= 0)
        return LIBUSB_ERROR_INVALID_PARAM;
    if (!handle->device->isAttached)
        return LIBUSB_ERROR_NO_DEVICE;
    // snprintf returns the full length even if it had to cut the text. Eight characters with a
    // size of 5 write 4 and a zero, and 4 is returned.
    return std::min(size - 1, std::snprintf(reinterpret_cast<char *>(text), size, "%s", texts[index]));
}

int libusb_claim_interface(libusb_device_handle *handle, int number) {
    if (!handle->device->isAttached)
        return LIBUSB_ERROR_NO_DEVICE;
    if (number < 0 || uint32_t(number) >= handle->device->description.interfaceCount)
        return LIBUSB_ERROR_NOT_FOUND;
    // A second claim by the same handle succeeds. Without this, bind would fail on the handle's
    // own socket and report BUSY.
    if (handle->claimed.contains(number))
        return LIBUSB_SUCCESS;
    // Nobody else can give a socket the same name, and it goes with the program.
    const std::string name = std::string(std::getenv("VIRTUAL_USB_BUS")) + '-' +
                             std::to_string(handle->device->address) + '-' + std::to_string(number);
    sockaddr_un address{.sun_family = AF_UNIX};
    std::strncpy(address.sun_path + 1, name.c_str(), sizeof address.sun_path - 2);
    const int lock = ::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    // Fails while any handle, in this program or another, holds the name. The socket stays open as
    // long as the claim lasts.
    if (::bind(lock, reinterpret_cast<sockaddr *>(&address), sizeof address) != 0) {
        ::close(lock);
        return LIBUSB_ERROR_BUSY;
    }
    handle->claimed.emplace(number, lock);
    return LIBUSB_SUCCESS;
}

// The claim is given up even if the device has gone; the error is only reported afterwards.
int libusb_release_interface(libusb_device_handle *handle, int number) {
    const auto claim = handle->claimed.find(number);
    if (claim == handle->claimed.end())
        return LIBUSB_ERROR_NOT_FOUND;
    ::close(claim->second);
    handle->claimed.erase(claim);
    return handle->device->isAttached ? LIBUSB_SUCCESS : LIBUSB_ERROR_NO_DEVICE;
}

int libusb_clear_halt(libusb_device_handle *handle, unsigned char endpoint) {
    if (!handle->device->isAttached)
        return LIBUSB_ERROR_NO_DEVICE;
    // Does not wait for an answer, so success means that the request was handed over.
    handle->device->context->send(
        {.kind = UsbPacket::Cleared, .address = handle->device->address, .endpoint = endpoint});
    return LIBUSB_SUCCESS;
}

// Transfers

libusb_transfer *libusb_alloc_transfer(int) { return new Transfer{}; }

// The transfer must come from libusb_alloc_transfer: the cast to the real type is needed because
// libusb_transfer has no virtual destructor. A buffer freed along with it must come from malloc.
void libusb_free_transfer(libusb_transfer *transfer) {
    if (transfer && transfer->flags & LIBUSB_TRANSFER_FREE_BUFFER)
        std::free(transfer->buffer);
    delete static_cast<Transfer *>(transfer);
}

int libusb_submit_transfer(libusb_transfer *transfer) {
    return transfer->dev_handle->device->context->submit(*static_cast<Transfer *>(transfer));
}

int libusb_cancel_transfer(libusb_transfer *transfer) {
    return transfer->dev_handle->device->context->cancel(*static_cast<Transfer *>(transfer));
}

int libusb_control_transfer(libusb_device_handle *handle, uint8_t type, uint8_t request, uint16_t value, uint16_t index,
                            unsigned char *data, uint16_t length, unsigned int timeout) {
    // Room for the setup packet and the longest data a 16-bit length can name. The alignment is
    // for libusb_fill_control_setup, which writes through a struct.
    alignas(libusb_control_setup) unsigned char buffer[LIBUSB_CONTROL_SETUP_SIZE + UINT16_MAX];
    libusb_fill_control_setup(buffer, type, request, value, index, length);
    unsigned char *const payload = buffer + LIBUSB_CONTROL_SETUP_SIZE;
    const bool isRead = type & LIBUSB_ENDPOINT_IN;
    if (!isRead && length > 0)
        std::memcpy(payload, data, length);

    Transfer transfer{};
    // The null callback marks the transfer as awaited, so tell() only clears its id.
    libusb_fill_control_transfer(&transfer, handle, buffer, nullptr, nullptr, timeout);
    if (const int error = transferAndWait(transfer))
        return error;
    // actual_length counts the data without the setup packet, for the copy as for the result.
    if (isRead)
        std::memcpy(data, payload, transfer.actual_length);
    return transfer.actual_length;
}

int libusb_bulk_transfer(libusb_device_handle *handle, unsigned char endpoint, unsigned char *data, int length,
                         int *transferred, unsigned int timeout) {
    Transfer transfer{};
    libusb_fill_bulk_transfer(&transfer, handle, endpoint, data, length, nullptr, nullptr, timeout);
    const int error = transferAndWait(transfer);
    // Set on errors too, as a transfer that timed out may have moved some bytes. One refused by
    // submit() gives 0.
    if (transferred)
        *transferred = transfer.actual_length;
    return error;
}

// Events

int libusb_handle_events_completed(libusb_context *context, int *completed) {
    if (context->isHandlingEvents())
        return LIBUSB_ERROR_BUSY;
    // Returns after a minute at the latest, with success even if nothing has happened. Without
    // `completed`, only events, an interruption or the time end the wait.
    context->handleEvents(SteadyClock::now() + std::chrono::minutes(1), [&] { return completed && *completed; });
    return LIBUSB_SUCCESS;
}

int libusb_handle_events(libusb_context *context) { return libusb_handle_events_completed(context, nullptr); }

void libusb_interrupt_event_handler(libusb_context *context) {
    const std::lock_guard lock(context->mutex);
    // Stays set if nobody is handling events, so the next to do so returns without waiting.
    context->isInterrupted = true;
    context->changed.notify_all();
}

// Only one listener is supported.
int libusb_hotplug_register_callback(libusb_context *context, int, int, int, int, int,
                                     libusb_hotplug_callback_fn callback, void *userData,
                                     libusb_hotplug_callback_handle *) {
    const std::lock_guard lock(context->mutex);
    // A further registration replaces the listener. The filters are ignored, and devices already
    // in the list are not announced to it.
    context->listener = callback;
    context->listenerData = userData;
    return LIBUSB_SUCCESS;
}
