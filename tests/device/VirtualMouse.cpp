#include "device/VirtualMouse.h"

#include <QDir>
#include <QtEndian>

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace {

constexpr quint32 firmwareAddress = 0x2010;
constexpr qsizetype outputLength = 64, featureLength = 265, pageSize = 256;

// Three buttons and two axes, and a feature report that has nothing to do with firmware.
constexpr auto pointerDescriptor = "0501 0902 A101 8501 0509 1901 2903 1500 2501 9503 7501 8102 9501 7505 8103"
                                   "0501 0930 0931 1581 257F 7508 9502 8106 8502 0948 9501 B102 C0";
// Commands in report 4, pages in report 5, their status in report 6.
constexpr auto vendorDescriptor = "0600FF 0901 A101 1500 26FF00 7508 8504 953F 0901 8102 0901 9102 0901 B102"
                                  "8505 960801 0902 B102 8506 9501 0903 B102 C0";

} // namespace

VirtualMouse::VirtualMouse(Mode mode) : door(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_un address{.sun_family = AF_UNIX};
    qstrncpy(address.sun_path, qPrintable(folder.filePath("door")), sizeof address.sun_path);
    if (::bind(door, reinterpret_cast<sockaddr *>(&address), sizeof address) != 0 || ::listen(door, 8) != 0)
        qFatal("The virtual mouse has no socket: %s", qPrintable(qt_error_string()));
    qputenv("VIRTUAL_HID", folder.path().toUtf8());
    become(mode);
    thread = std::thread([this] { serve(); });
}

VirtualMouse::~VirtualMouse() {
    qunsetenv("VIRTUAL_HID");
    ::shutdown(door, SHUT_RDWR);
    thread.join();
    ::close(door);
}

void VirtualMouse::become(Mode mode) {
    const std::lock_guard lock(mutex);
    current = mode;
    phase = Waiting;
    acknowledged = 0;
    interfaces.clear();
    const auto add = [this](uint16_t vendor, uint16_t product, uint16_t usagePage, const char *descriptor,
                            const char *port = "1-1") {
        interfaces += {++lastNode, vendor, product, usagePage};
        const QString node = folder.filePath(QString("sys/class/hidraw/hidraw%1").arg(lastNode)),
                      place = folder.filePath(QString("sys/devices/%1/interface/%2").arg(port).arg(lastNode));
        QDir().mkpath(node);
        QDir().mkpath(place);
        QFile::link(place, node + "/device");
        QFile file(place + "/report_descriptor");
        file.open(QFile::WriteOnly);
        file.write(QByteArray::fromHex(descriptor));
    };
    if (quirks.neighbour != Mode::unplugged) {
        const bool works = quirks.neighbour == Mode::application;
        add(works ? 0x26AF : 0x062A, works ? 0x2601 : 0x6E00, 0xFF00, vendorDescriptor, "1-2");
        interfaces.last().isOnBluetooth = quirks.isNeighbourOnBluetooth;
    }
    if (mode == Mode::application) {
        add(0x26AF, 0x2601, 0x0001, pointerDescriptor);
        add(0x26AF, 0x2601, 0xFF00, vendorDescriptor);
    } else if (mode == Mode::bootloader) {
        add(0x062A, 0x6E00, 0xFF00, vendorDescriptor, quirks.movesForBootloader ? "1-3" : "1-1");
    }
}

void VirtualMouse::setQuirks(const Quirks &wanted) {
    const std::lock_guard lock(mutex);
    quirks = wanted;
}

VirtualMouse::Mode VirtualMouse::mode() const {
    const std::lock_guard lock(mutex);
    return current;
}

QByteArray VirtualMouse::flash() const {
    const std::lock_guard lock(mutex);
    return memory;
}

QList<QByteArray> VirtualMouse::reports() const {
    const std::lock_guard lock(mutex);
    return received;
}

void VirtualMouse::serve() {
    for (int program; (program = ::accept4(door, nullptr, nullptr, SOCK_CLOEXEC)) >= 0; ::close(program)) {
        HidPacket packet;
        if (::recv(program, &packet, sizeof packet, MSG_WAITALL) != sizeof packet)
            continue;
        const std::optional<QByteArray> bytes = answer(packet);
        packet.size = bytes ? int32_t(bytes->size()) : -1;
        if (bytes)
            std::ranges::copy(*bytes, packet.bytes);
        ::send(program, &packet, sizeof packet, MSG_NOSIGNAL);
    }
}

std::optional<QByteArray> VirtualMouse::answer(const HidPacket &question) {
    const std::lock_guard lock(mutex);
    if (question.call == HidPacket::List)
        return QByteArray(reinterpret_cast<const char *>(interfaces.constData()),
                          interfaces.size() * qsizetype(sizeof(HidPacket::Interface)));
    if (interfaces.isEmpty() || question.node != interfaces.constLast().node)
        return std::nullopt;

    const QByteArray report(question.bytes, question.size);
    switch (question.call) {
    case HidPacket::Write:
    case HidPacket::SendFeature:
        return receive(report, question.call == HidPacket::SendFeature) ? std::optional(report) : std::nullopt;
    case HidPacket::GetFeature:
        if (report == "\4")
            return QByteArray(report + (quirks.acknowledgesByInputReport ? '\0' : acknowledged));
        return report == "\6" && !quirks.hasNoStatus ? std::optional<QByteArray>("\6\1") : std::nullopt;
    case HidPacket::Read:
        return std::exchange(inputReport, {});
    default:
        return QByteArray();
    }
}

bool VirtualMouse::receive(const QByteArray &report, bool isFeature) {
    received += (isFeature ? "feature " : "output ") + report.left(8).toHex(' ');
    if (report.size() != (isFeature ? featureLength : outputLength) || (!isFeature && quirks.refusesOutputReports))
        return false;
    if (report[0] == 5)
        return isFeature && writePage(report);
    if (report[0] == 4 && report[1] != quirks.ignoredCommand)
        obey(report.sliced(1));
    return report[0] == 4;
}

void VirtualMouse::obey(const QByteArray &command) {
    const auto is = [&](const char *hex) {
        return command == QByteArray::fromHex(hex).leftJustified(command.size(), 0);
    };
    const auto acknowledge = [&] {
        acknowledged = command[0];
        if (quirks.acknowledgesByInputReport)
            inputReport = QByteArray("\4") + acknowledged;
    };
    if (current == Mode::application) {
        if (is(bootloaderCommand))
            become(Mode::bootloader);
    } else if (is("80A000")) {
        phase = Initialized;
        acknowledge();
    } else if (is("81FF00200000") && phase == Initialized) {
        phase = Erased;
        memory.clear();
        acknowledge();
    } else if (is("85A000") && phase == Programmed) {
        become(Mode::application);
    }
}

bool VirtualMouse::writePage(const QByteArray &report) {
    if (memory.size() / pageSize == quirks.unpluggedAtPage)
        become(Mode::unplugged);
    if (phase != Erased || qFromLittleEndian<quint32>(report.constData() + 3) != firmwareAddress + memory.size())
        return false;
    const QByteArray form = report.sliced(1, 2) + report[7] + report.back();
    if (form == QByteArray::fromHex("81FF 40 FF"))
        memory += report.sliced(8, pageSize);
    else if (form == QByteArray::fromHex("FFFF 18 FF"))
        phase = Programmed;
    else
        return false;
    return true;
}
