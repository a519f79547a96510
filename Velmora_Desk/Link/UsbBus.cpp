#include "Link/UsbBus.h"

#include "Base/Log.h"

#include <libusb.h>

#include <algorithm>
#include <array>
#include <condition_variable>
#include <span>

namespace {

constexpr auto name = "#####-----UsbBus----";
constexpr quint8 readRequest = 0xC0, writeRequest = 0x40; // of the vendor's own
constexpr unsigned requestTimeout = 1000;                 // ms
constexpr int mostFailures = 5;                           // of reads, in a row
constexpr auto longestGap = 3ms;                          // how long bytes that have come wait for more

int idOf(libusb_device *device) { return libusb_get_bus_number(device) << 8 | libusb_get_device_address(device); }

// As the system writes it.
QString portOf(libusb_device *device) {
    std::array<quint8, 7> ports; // from the computer's own to that of the last hub; there are no more
    const int count = libusb_get_port_numbers(device, ports.data(), int(ports.size()));
    QStringList numbers;
    for (int index = 0; index < count; ++index)
        numbers += QString::number(ports[index]);
    return numbers.isEmpty() ? QString() : QString::number(libusb_get_bus_number(device)) + u'-' + numbers.join(u'.');
}

// The devices on the bus, for as long as it lives.
struct DeviceList {
    explicit DeviceList(libusb_context *context) : size(libusb_get_device_list(context, &devices)) {}
    ~DeviceList() {
        if (size >= 0)
            libusb_free_device_list(devices, true);
    }
    libusb_device **begin() const { return devices; }
    libusb_device **end() const { return devices + std::max<ssize_t>(size, 0); }

    libusb_device **devices = nullptr;
    ssize_t size;
};

QString text(libusb_device_handle *handle, quint8 index) {
    unsigned char text[256];
    const int size = index ? libusb_get_string_descriptor_ascii(handle, index, text, sizeof text) : 0;
    return QString::fromLatin1(reinterpret_cast<char *>(text), std::max(size, 0));
}

// Only a device that may be ours is opened for its texts: others, such as a chip that is being flashed, stay untouched.
USBDeviceInfo describe(libusb_device *device) {
    libusb_device_descriptor descriptor;
    libusb_get_device_descriptor(device, &descriptor);
    USBDeviceInfo info{
        .id = idOf(device), .vendorId = descriptor.idVendor, .productId = descriptor.idProduct, .port = portOf(device)};
    libusb_device_handle *handle = nullptr;
    if (isCandidate(info) && libusb_open(device, &handle) == LIBUSB_SUCCESS) {
        info.manufacturer = text(handle, descriptor.iManufacturer);
        info.product = text(handle, descriptor.iProduct);
        libusb_close(handle);
    }
    return info;
}

} // namespace

// A bulk transfer in one direction that is used again and again.
class UsbHandle::Transfer {
public:
    using Ended = std::function<void(const libusb_transfer &)>;

    Transfer(libusb_device_handle *handle, quint8 endpoint) : transfer(libusb_alloc_transfer(0)) {
        libusb_fill_bulk_transfer(transfer, handle, endpoint, nullptr, 0, callback, this, 0);
        // Where the data fills whole packets, the device notices its end only by an empty packet.
        if (!(endpoint & LIBUSB_ENDPOINT_IN))
            transfer->flags = LIBUSB_TRANSFER_ADD_ZERO_PACKET;
    }

    ~Transfer() {
        std::unique_lock lock(mutex);
        closing = true;
        libusb_cancel_transfer(transfer);
        idle.wait(lock, [this] { return underWay == 0; });
        libusb_free_transfer(transfer);
    }

    // `newEnded` runs on the thread of the bus, and may submit again. False when the device doesn't take the transfer.
    bool submit(const QByteArray &bytes, Ended newEnded, std::chrono::milliseconds patience = 0ms) {
        const std::lock_guard lock(mutex);
        if (closing)
            return true; // nobody waits for it any more
        buffer = bytes;
        ended = std::move(newEnded);
        transfer->buffer = reinterpret_cast<unsigned char *>(buffer.data());
        transfer->length = int(buffer.size());
        transfer->timeout = unsigned(patience.count());
        const bool taken = libusb_submit_transfer(transfer) == LIBUSB_SUCCESS;
        underWay += taken;
        return taken;
    }

private:
    static void LIBUSB_CALL callback(libusb_transfer *transfer) {
        auto &self = *static_cast<Transfer *>(transfer->user_data);
        const Ended ended = self.ended; // the next one may be set before this one returns
        ended(*transfer);
        const std::lock_guard lock(self.mutex);
        --self.underWay;
        self.idle.notify_one();
    }

    libusb_transfer *const transfer;
    QByteArray buffer;
    Ended ended;

    std::mutex mutex; // for both below
    std::condition_variable idle;
    int underWay = 0; // until its function has returned
    bool closing = false;
};

UsbHandle::UsbHandle(libusb_device_handle *handle) : handle(handle) {}

UsbHandle::~UsbHandle() {
    reading.reset();
    writing.reset();
    if (interface >= 0)
        libusb_release_interface(handle, interface);
    libusb_close(handle);
}

std::optional<QByteArray> UsbHandle::ask(quint8 request, quint16 length) {
    QByteArray answer(length, '\0');
    const int size = libusb_control_transfer(handle, readRequest, request, 0, 0,
                                             reinterpret_cast<unsigned char *>(answer.data()), length, requestTimeout);
    return size == length ? std::optional(answer) : std::nullopt;
}

bool UsbHandle::tell(quint8 request, quint16 index, const QByteArray &data) {
    QByteArray bytes = data;
    return libusb_control_transfer(handle, writeRequest, request, 0, index,
                                   reinterpret_cast<unsigned char *>(bytes.data()), quint16(bytes.size()),
                                   requestTimeout) == bytes.size();
}

int UsbHandle::claimAccessory() {
    libusb_config_descriptor *configuration = nullptr;
    int error = libusb_get_active_config_descriptor(libusb_get_device(handle), &configuration);
    if (error)
        return error;
    error = LIBUSB_ERROR_NOT_FOUND;
    for (const auto &each : std::span(configuration->interface, configuration->bNumInterfaces)) {
        const libusb_interface_descriptor &candidate = each.altsetting[0];
        // A subclass of 0x42 is the debugging interface.
        if (candidate.bInterfaceClass != LIBUSB_CLASS_VENDOR_SPEC || candidate.bInterfaceSubClass != 0xFF)
            continue;
        const libusb_endpoint_descriptor *in = nullptr, *out = nullptr;
        for (const auto &endpoint : std::span(candidate.endpoint, candidate.bNumEndpoints))
            if ((endpoint.bmAttributes & LIBUSB_TRANSFER_TYPE_MASK) == LIBUSB_TRANSFER_TYPE_BULK)
                (endpoint.bEndpointAddress & LIBUSB_ENDPOINT_IN ? in : out) = &endpoint;
        if (!in || !out || in->wMaxPacketSize == 0)
            continue;
        error = libusb_claim_interface(handle, candidate.bInterfaceNumber);
        if (!error) {
            interface = candidate.bInterfaceNumber;
            packetSize = in->wMaxPacketSize;
            reading = std::make_unique<Transfer>(handle, in->bEndpointAddress);
            writing = std::make_unique<Transfer>(handle, out->bEndpointAddress);
            break;
        }
    }
    libusb_free_config_descriptor(configuration);
    return error;
}

void UsbHandle::startReading(std::function<bool(const QByteArray &)> newReceived, std::function<void()> ended) {
    received = std::move(newReceived);
    readingEnded = std::move(ended);
    resumeReading();
}

void UsbHandle::resumeReading() { read(*reading); }

// A read ends by itself only when it is full or a packet is short, and a device need not end its data with a short one.
// So the wait is for a single packet; the rest of a long run is read in large pieces, with a time-out.
void UsbHandle::read(Transfer &next) {
    const auto ended = [this, &next](const libusb_transfer &transfer) { take(next, transfer); };
    if (!next.submit(QByteArray(isInLongRun ? largestTransfer : packetSize, Qt::Uninitialized), ended,
                     isInLongRun ? longestGap : 0ms))
        readingEnded();
}

void UsbHandle::take(Transfer &next, const libusb_transfer &transfer) {
    const libusb_transfer_status status = transfer.status;
    if (status == LIBUSB_TRANSFER_STALL)
        libusb_clear_halt(handle, transfer.endpoint);
    failures = status == LIBUSB_TRANSFER_COMPLETED || status == LIBUSB_TRANSFER_TIMED_OUT ? 0 : failures + 1;
    isInLongRun = transfer.actual_length == transfer.length;
    const bool isOver = status == LIBUSB_TRANSFER_NO_DEVICE || failures >= mostFailures;

    // Once `received` has said no, the next read may begin on another thread.
    const QByteArray bytes(reinterpret_cast<char *>(transfer.buffer), transfer.actual_length);
    const bool mayGoOn = bytes.isEmpty() || received(bytes);
    if (isOver)
        readingEnded();
    else if (mayGoOn)
        read(next);
}

void UsbHandle::write(const QByteArray &bytes, std::chrono::milliseconds patience,
                      std::function<void(qsizetype)> written) {
    const auto take = [this, written](const libusb_transfer &transfer) {
        if (transfer.status == LIBUSB_TRANSFER_STALL)
            libusb_clear_halt(handle, transfer.endpoint);
        written(transfer.actual_length);
    };
    if (!writing->submit(bytes, take, patience))
        written(0);
}

UsbBus::UsbBus() {
    if (const int error = libusb_init(&context)) {
        logLine(name, "❌ No USB here: ", libusb_error_name(error));
        return;
    }
    // May run on any thread that waits for a transfer, so the thread of the bus has to be told.
    const auto note = [](libusb_context *context, libusb_device *, libusb_hotplug_event, void *bus) -> int {
        static_cast<UsbBus *>(bus)->isOutdated = true;
        libusb_interrupt_event_handler(context);
        return 0;
    };
    libusb_hotplug_register_callback(context, LIBUSB_HOTPLUG_EVENT_DEVICE_ARRIVED | LIBUSB_HOTPLUG_EVENT_DEVICE_LEFT, 0,
                                     LIBUSB_HOTPLUG_MATCH_ANY, LIBUSB_HOTPLUG_MATCH_ANY, LIBUSB_HOTPLUG_MATCH_ANY, note,
                                     this, nullptr);
    thread.emplace(
        "usb", [this] { wait(); }, [this] { libusb_interrupt_event_handler(context); });
}

UsbBus::~UsbBus() {
    thread.reset();
    if (context)
        libusb_exit(context);
}

QList<USBDeviceInfo> UsbBus::devices() const {
    const std::lock_guard lock(mutex);
    return present;
}

QSet<int> UsbBus::idsOf(bool (*kind)(const USBDeviceInfo &)) const {
    QSet<int> found;
    for (const USBDeviceInfo &device : devices())
        if (kind(device))
            found += device.id;
    return found;
}

std::unique_ptr<UsbHandle> UsbBus::open(const USBDeviceInfo &wanted) {
    for (libusb_device *device : DeviceList(context)) {
        if (idOf(device) != wanted.id)
            continue;
        libusb_device_handle *opened = nullptr;
        int error = libusb_open(device, &opened);
        std::unique_ptr<UsbHandle> handle(error ? nullptr : new UsbHandle(opened));
        if (handle && isInAccessoryMode(wanted))
            error = handle->claimAccessory();
        noteRefusal(wanted.id, error == LIBUSB_ERROR_ACCESS ? UsbRefusal::noRights
                               : error == LIBUSB_ERROR_BUSY ? UsbRefusal::inUse
                                                            : UsbRefusal::none);
        if (!error)
            return handle;
        logLine(name, "❌ The device can't be opened: ", libusb_error_name(error));
        return nullptr;
    }
    return nullptr;
}

void UsbBus::noteRefusal(int id, UsbRefusal refusal) {
    {
        const std::lock_guard lock(mutex);
        const auto device = std::ranges::find(present, id, &USBDeviceInfo::id);
        if (device == present.end() || std::exchange(device->refusal, refusal) == refusal)
            return;
    }
    changes.notify();
}

void UsbBus::wait() {
    while (isOutdated.exchange(false))
        read();
    libusb_handle_events_completed(context, nullptr);
}

void UsbBus::read() {
    const QList<USBDeviceInfo> before = devices();
    QList<USBDeviceInfo> now;
    for (libusb_device *device : DeviceList(context)) {
        const auto known = std::ranges::find(before, idOf(device), &USBDeviceInfo::id);
        now += known == before.end() ? describe(device) : *known;
    }
    std::ranges::sort(now, {}, &USBDeviceInfo::id);
    if (now == before)
        return;
    {
        const std::lock_guard lock(mutex);
        if (present != before) { // a refusal was noted meanwhile
            isOutdated = true;
            return;
        }
        present = now;
    }
    changes.notify();
}
