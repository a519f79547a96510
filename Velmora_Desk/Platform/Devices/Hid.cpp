#include "Platform/Devices/Hid.h"

#include "Base/Files.h"

#include <QFileInfo>
#include <QMap>

#include <algorithm>
#include <hidapi.h>

namespace Hid {
namespace {

constexpr int longestReport = 16384; // that the kernel passes on
constexpr int mostWaitingReports = 64;

// The items of a report descriptor that lengths depend on, without the two bits of their size.
enum Item : quint8 {
    Input = 0x80,
    Output = 0x90,
    Feature = 0xB0,
    ReportSize = 0x74,
    ReportId = 0x84,
    ReportCount = 0x94,
    Push = 0xA4,
    Pop = 0xB4,
    Long = 0xFC,
};

// What hidapi doesn't give, the kernel shows beside the node.
QString placeOf(QString node) {
    node.replace(node.lastIndexOf("/dev/"), 5, "/sys/class/hidraw/");
    return QFileInfo(node + "/device").canonicalFilePath();
}

// As in /sys/devices/…/usb1/1-2/1-2.4/1-2.4:1.0/0003:26AF:2601.0007, where the device hangs on the fourth port of a
// hub.
QString portOf(const QString &place) { return place.section('/', 0, -3); }

const uchar *bytesOf(const QByteArray &report) { return reinterpret_cast<const uchar *>(report.constData()); }
uchar *bytesOf(QByteArray &report) { return reinterpret_cast<uchar *>(report.data()); }

QString textOf(const wchar_t *error) { return error ? QString::fromWCharArray(error) : "unknown error"; }

} // namespace

ReportLengths reportLengthsIn(const QByteArray &descriptor) {
    struct State {
        quint32 size = 0, count = 0, id = 0;
    } state;
    QList<State> pushed;
    QMap<std::pair<quint8, quint32>, quint64> bits; // by kind and id
    ReportLengths lengths;
    const auto addField = [&](quint8 kind, int &longest) {
        quint64 &sum = bits[{kind, state.id}];
        sum = std::min<quint64>(sum + quint64(state.size) * state.count, 8 * (longestReport - 1));
        longest = std::max(longest, 1 + int(sum + 7) / 8);
    };

    const uchar *const bytes = bytesOf(descriptor);
    for (qsizetype at = 0; at < descriptor.size();) {
        const quint8 item = bytes[at] & 0xFC, sizeCode = bytes[at] & 3;
        const int size = sizeCode == 3 ? 4 : sizeCode;
        if (++at + size > descriptor.size())
            break;
        quint32 value = 0;
        for (int byte = 0; byte < size; ++byte)
            value |= quint32(bytes[at++]) << 8 * byte;

        switch (item) {
        case Input:
            addField(item, lengths.input);
            break;
        case Output:
            addField(item, lengths.output);
            break;
        case Feature:
            addField(item, lengths.feature);
            break;
        case ReportSize:
            state.size = value;
            break;
        case ReportCount:
            state.count = value;
            break;
        case ReportId:
            state.id = value;
            break;
        case Push:
            pushed += state;
            break;
        case Pop:
            state = pushed.isEmpty() ? state : pushed.takeLast();
            break;
        case Long:
            at += value & 0xFF;
            break;
        }
    }
    return lengths;
}

QList<Interface> interfaces() {
    QList<Interface> found;
    hid_device_info *const first = hid_enumerate(0, 0);
    for (const hid_device_info *info = first; info; info = info->next) {
        // An interface is listed once for each of its usages.
        const QString path = QFile::decodeName(info->path);
        if (std::ranges::count(found, path, &Interface::path) != 0)
            continue;
        const QString place = placeOf(path);
        found += {.path = path,
                  .port = portOf(place),
                  .vendor = info->vendor_id,
                  .product = info->product_id,
                  .usagePage = info->usage_page,
                  .isOnBluetooth = info->bus_type == HID_API_BUS_BLUETOOTH,
                  .lengths = reportLengthsIn(contentOf(place + "/report_descriptor"))};
    }
    hid_free_enumeration(first);
    return found;
}

std::optional<Device> Device::open(const Interface &interface, QString &error) {
    if (hid_device *handle = hid_open_path(QFile::encodeName(interface.path)))
        return Device(interface, handle);
    error = textOf(hid_error(nullptr));
    return std::nullopt;
}

Device::Device(const Interface &interface, hid_device *handle) : interface(interface), handle(handle, hid_close) {}

bool Device::sendOutputReport(const QByteArray &report) {
    return hid_write(handle.get(), bytesOf(report), report.size()) >= report.size();
}

bool Device::sendFeatureReport(const QByteArray &report) {
    return hid_send_feature_report(handle.get(), bytesOf(report), report.size()) >= report.size();
}

std::optional<QByteArray> Device::featureReport(quint8 id, int length) {
    QByteArray report(length, 0);
    report[0] = char(id);
    if (hid_get_feature_report(handle.get(), bytesOf(report), length) < 0)
        return std::nullopt;
    return report;
}

QByteArray Device::takeInputReport() {
    QByteArray latest, buffer(longestReport, 0);
    for (int count = 0; count < mostWaitingReports; ++count) {
        const int length = hid_read_timeout(handle.get(), bytesOf(buffer), buffer.size(), 0);
        if (length <= 0)
            break;
        latest = buffer.first(length);
    }
    return latest;
}

QString Device::error() const { return textOf(hid_error(handle.get())); }

} // namespace Hid
