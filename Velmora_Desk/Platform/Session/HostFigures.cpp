/*
 * Reads the kernel's text files under `root` afresh at each call and picks the figures out of
 * them; only the sizes of volumes come from a system call. Nothing is kept between calls, so a
 * load or a transfer rate takes two readings and their difference. The parsing leans on `split`
 * giving at least one field even for empty text, which is how an unreadable file ends up as 0 or
 * empty.
 */
#include "Platform/Session/HostFigures.h"

#include "Base/Files.h"

#include <QDir>
#include <QSet>

#include <sys/statvfs.h>

namespace {

bool startsWithAny(const QByteArray &name, std::initializer_list<const char *> starts) {
    return std::any_of(starts.begin(), starts.end(), [&](const char *start) { return name.startsWith(start); });
}

// The value on the line that begins with `key` and a colon, as in "model name : …".
QByteArray valueOf(const QByteArray &text, const char *key) {
    for (const QByteArray &line : text.split('\n'))
        if (const qsizetype colon = line.indexOf(':'); colon > 0 && line.first(colon).trimmed() == key)
            return line.sliced(colon + 1).trimmed();
    return {};
}

// The mount table writes blanks and the like as "\040".
QByteArray unescaped(const QByteArray &path) {
    QByteArray plain;
    for (qsizetype at = 0; at < path.size(); ++at) {
        bool isCode = false;
        // Three octal digits after the backslash make one character: "\040" is 32, a blank. A
        // backslash without them stays as it is.
        const int code = path[at] == '\\' ? path.mid(at + 1, 3).toInt(&isCode, 8) : 0;
        plain += isCode ? char(code) : path[at];
        at += isCode ? 3 : 0;
    }
    return plain;
}

// The root counts whatever its device is called, as it may be an overlay or a pool. Loop devices
// hold images, not a person's files.
bool isForFiles(const QByteArray &device, const QByteArray &path) {
    return path == "/" || (device.startsWith("/dev/") && !device.startsWith("/dev/loop") && !path.startsWith("/boot"));
}

} // namespace

HostFigures::ProcessorTime HostFigures::processorTime() const {
    // "cpu", then the ticks as user, nice, system, idle, waiting for disks, two kinds of interrupts, stolen.
    const QByteArray text = read("/proc/stat");
    // Only the first line, which sums up all processors. Without a line break, `indexOf` gives -1,
    // and the maximum turns that into an empty text.
    const QList<QByteArray> fields = text.first(std::max(qsizetype(0), text.indexOf('\n'))).simplified().split(' ');
    ProcessorTime time;
    // Stops after the eighth figure: the guest times that follow are already contained in user and
    // nice.
    for (int field = 1; field < std::min<qsizetype>(fields.size(), 9); ++field) {
        const quint64 ticks = fields[field].toULongLong();
        time.total += ticks;
        // Fields 4 and 5 are idle and waiting for disks. With "cpu 10 0 5 80 5", the total is 100
        // and busy is 15.
        time.busy += field == 4 || field == 5 ? 0 : ticks;
    }
    return time;
}

// The line of the sum is the first of the file and has no line break before it, so just "cpu0",
// "cpu1" and so on are counted.
int HostFigures::processorCount() const { return int(read("/proc/stat").count("\ncpu")); }

QString HostFigures::processorName() const { return valueOf(read("/proc/cpuinfo"), "model name"); }

HostFigures::Memory HostFigures::memory() const {
    const QByteArray text = read("/proc/meminfo");
    // The file gives kibibytes: "16384 kB" becomes 16384 * 1024 = 16777216 bytes.
    const auto bytes = [&](const char *key) { return valueOf(text, key).split(' ').constFirst().toULongLong() * 1024; };
    return {bytes("MemTotal"), bytes("MemAvailable")};
}

QString HostFigures::graphicsName() const {
    const QString devices = "/sys/bus/pci/devices/";
    for (const QString &device : QDir(root + devices).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        // Cuts off the "0x", as the list of names has its numbers without it.
        const auto property = [&](const char *name) { return read(devices + device + name).trimmed().mid(2); };
        // PCI class 03 is that of display controllers. The first one found is taken, even if there
        // are more.
        if (property("/class").startsWith("03"))
            return modelName(property("/vendor"), property("/device"));
    }
    return {};
}

// The list of names has a line for each maker, followed by an indented one for each of its models.
QString HostFigures::modelName(const QByteArray &maker, const QByteArray &model) const {
    QFile names(root + "/usr/share/misc/pci.ids");
    names.open(QFile::ReadOnly);
    // The two blanks end the number. A model has one tab before it; the subsystems below it have
    // two and so don't match.
    const QByteArray makerStart = maker + "  ", modelStart = '\t' + model + "  ";
    bool ofMaker = false;
    while (!names.atEnd()) {
        const QByteArray line = names.readLine();
        // Any line that is neither indented nor a comment starts another block, which ends the
        // maker's.
        if (!line.startsWith('\t') && !line.startsWith('#'))
            ofMaker = line.startsWith(makerStart);
        else if (ofMaker && line.startsWith(modelStart)) {
            const QByteArray name = line.sliced(modelStart.size()).trimmed();
            const qsizetype soldAs = name.indexOf('[');
            // The name in brackets is the one it is sold under: "AB12 [Model 5]" gives "Model 5",
            // without the last bracket.
            return soldAs < 0 ? name : name.sliced(soldAs + 1).chopped(1);
        }
    }
    return {};
}

HostFigures::Network HostFigures::network() const {
    const auto leadsNowhere = [](const QByteArray &name) {
        return startsWithAny(name, {"lo", "tun", "wg", "docker", "veth", "br-", "virbr"});
    };
    Network network;
    for (const QByteArray &line : read("/proc/net/dev").split('\n')) {
        const qsizetype colon = line.indexOf(':');
        const QByteArray name = line.left(colon).trimmed();
        // What passes a bridge or a bond has been counted at the adapters that belong to it.
        if (colon < 0 || leadsNowhere(name) || startsWithAny(name, {"br", "bond"}))
            continue;
        const QList<QByteArray> counters = line.sliced(colon + 1).simplified().split(' ');
        network.received += counters.value(0).toULongLong();
        // Eight counters for receiving come first, so the bytes sent are at index 8.
        network.sent += counters.value(8).toULongLong();
    }
    // The routes that lead out come first, the preferred one before the others.
    for (const QByteArray &route : read("/proc/net/route").split('\n')) {
        const QList<QByteArray> fields = route.split('\t');
        // A destination of zero is the default route. A bridge such as "br0" may be the adapter
        // here, though its bytes are left out above.
        const bool leadsOut = fields.value(1) == "00000000" && !leadsNowhere(fields[0]);
        if (network.adapter.isEmpty() && (leadsOut || startsWithAny(fields[0], {"en", "eth", "wl", "ww"})))
            network.adapter = fields[0];
    }
    return network;
}

QList<HostFigures::Volume> HostFigures::volumes() const {
    QList<Volume> volumes;
    QSet<QByteArray> seen;
    for (const QByteArray &line : read("/proc/self/mounts").split('\n')) {
        const QList<QByteArray> fields = line.split(' ');
        const QByteArray device = fields.constFirst(), path = unescaped(fields.value(1));
        struct statvfs size;
        // The order matters: `statvfs` may wait for a slow file system, so it is asked last. A
        // device that is mounted at several places counts once, at the first that answers.
        if (!isForFiles(device, path) || seen.contains(device) || statvfs(path.constData(), &size) != 0)
            continue;
        seen += device;
        // Blocks are counted in units of `f_frsize`. `f_bavail` leaves out those reserved for
        // root.
        volumes += {QString::fromUtf8(path), size.f_blocks * size.f_frsize, size.f_bavail * size.f_frsize};
    }
    return volumes;
}

qint64 HostFigures::uptimeSeconds() const { return qint64(read("/proc/uptime").split(' ').constFirst().toDouble()); }

QByteArray HostFigures::read(const QString &path) const { return contentOf(root + path); }
