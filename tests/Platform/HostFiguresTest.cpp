/*
 * Checks the figures about the computer in two ways: against files written by the test, whose
 * results can be worked out by hand, and against what free, df and nproc say about the real
 * system. HostFigures takes the folder in which it looks for proc, sys and usr, which makes the
 * first way possible. A folder that doesn't exist has to give zeros and empty values.
 */
#include "Platform/Session/HostFigures.h"
#include "support/TestClock.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <QProcess>

namespace {

// What a command prints on the line that begins with `start`, word by word.
QStringList lineOf(const QString &program, const QStringList &arguments, const QString &start) {
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished();
    // An empty start fits the first line, which is how the output of nproc is read. Without a
    // fitting line the list is empty, and value() then gives empty words.
    for (const QString &line : QString::fromUtf8(process.readAll()).split('\n'))
        if (line.startsWith(start))
            return line.simplified().split(' ');
    return {};
}

} // namespace

TEST(HostFigures, ReadsTheSystemsOwnFiles) {
    const TestFiles files = {
        {"proc/stat",
         "cpu  10 1 20 400 50 2 3 4 9 9\ncpu0 5 0 10 200 25 1 1 2 0 0\ncpu1 5 1 10 200 25 1 2 2 0 0\nintr 7\n"},
        {"proc/cpuinfo", "processor\t: 0\nmodel name\t: Fine Processor: 8 cores\n"},
        {"proc/meminfo", "MemTotal:       1000 kB\nMemFree:         100 kB\nMemAvailable:    250 kB\n"},
        {"proc/uptime", "3723.81 99.00\n"},
        {"proc/self/mounts", "proc /proc proc rw 0 0\nrootfs / overlay rw 0 0\n/dev/sda1 /boot/efi vfat rw 0 0\n"
                             "/dev/sda2 /no/such\\040folder ext4 rw 0 0\n/dev/loop0 /snap/x squashfs ro 0 0\n"},
        {"proc/net/route", "Iface\tDestination\nwlan0\t00000000\nwlan0\t000200C0\ntun0\t00000000\n"},
        {"proc/net/dev", "Inter-|   Receive\n face |bytes\n"
                         "    lo: 9 0 0 0 0 0 0 0 9 0 0 0 0 0 0 0\n  eth0: 100 0 0 0 0 0 0 0 20 0 0 0 0 0 0 0\n"
                         " wlan0:5000000000 0 0 0 0 0 0 0 3 0 0 0 0 0 0 0\n  tun0: 9 0 0 0 0 0 0 0 9 0 0 0 0 0 0 0\n"},
        {"sys/bus/pci/devices/0000:00:01.0/class", "0x020000\n"},
        {"sys/bus/pci/devices/0000:00:02.0/class", "0x030000\n"},
        {"sys/bus/pci/devices/0000:00:02.0/vendor", "0x10de\n"},
        {"sys/bus/pci/devices/0000:00:02.0/device", "0x1c03\n"},
        {"usr/share/misc/pci.ids", "# names\n1002  Other\n\t1c03  Wrong\n10de  Maker\n\t1c02  Older\n# note\n"
                                   "\t1c03  GP106 [Fine Graphics 6]\n\t\t1043 1c03  Board\n"},
    };
    const HostFigures figures(files.path());
    // Busy is 10 + 1 + 20 + 2 + 3 + 4 = 40. The 400 idle and 50 waiting for the disk make the
    // total 490. The last two columns are time of guests, which the first two already contain.
    EXPECT_EQ(figures.processorTime().busy, 40u);
    EXPECT_EQ(figures.processorTime().total, 490u);
    // Two processors have lines in proc/stat, while proc/cpuinfo lists just one.
    EXPECT_EQ(figures.processorCount(), 2);
    // The name itself has a colon, so the line may be split only at the first one.
    EXPECT_EQ(figures.processorName(), "Fine Processor: 8 cores");
    EXPECT_EQ(figures.memory().total, 1000u * 1024);
    EXPECT_EQ(figures.memory().available, 250u * 1024);
    EXPECT_EQ(figures.uptimeSeconds(), 3723);
    // The device of class 0x03 is the graphics card. Its number 1c03 also stands under another
    // maker and in a line for a board, so the search has to stay within 10de; of the name found,
    // the part in brackets is used.
    EXPECT_EQ(figures.graphicsName(), "Fine Graphics 6");
    // 100 of eth0 and 5000000000 of wlan0, more than 32 bits hold. The loopback and the tunnel are
    // left out, since their bytes would be no traffic of their own.
    EXPECT_EQ(figures.network().received, 5000000100u);
    EXPECT_EQ(figures.network().sent, 23u);
    EXPECT_EQ(figures.network().adapter, "wlan0");
    // Of five mounts one is left: proc, the boot partition, the missing folder and the snap image
    // don't count.
    ASSERT_EQ(figures.volumes().size(), 1);
    EXPECT_EQ(figures.volumes().first().path, "/");
}

TEST(HostFigures, NamesTheAdapterThatLeadsToTheNetwork) {
    // A destination of zeros is the default route. It decides between adapters, but a tunnel gives
    // way to the real one even when listed first, and without any default route eth0 is still
    // found.
    const struct {
        QByteArray routes, adapter;
    } cases[] = {
        {"br0\t00000000\nbr0\t000200C0\n", "br0"},
        {"usb0\t00000000\ndocker0\t000011AC\n", "usb0"},
        {"tun0\t00000000\nwlan0\t00000000\n", "wlan0"},
        {"eth0\t000200C0\n", "eth0"},
        {"lxcbr0\t0003000A\n", ""}, // only machines inside this one
    };
    for (const auto &[routes, adapter] : cases) {
        const TestFiles files = {{"proc/net/route", "Iface\tDestination\n" + routes},
                                 {"proc/net/dev", "  eth0: 100 0 0 0 0 0 0 0 20\n   br0: 90 0 0 0 0 0 0 0 10\n"}};
        const HostFigures::Network network = HostFigures(files.path()).network();
        EXPECT_EQ(network.adapter, adapter);
        // The bridge's 90 bytes have also passed through eth0, so the sum is 100 and not 190.
        EXPECT_EQ(network.received, 100u) << "the bridge's share counts twice";
    }
}

TEST(HostFigures, IsEmptyWhereNothingCanBeRead) {
    const HostFigures figures("/no/such/folder");
    EXPECT_EQ(figures.processorTime().total, 0u);
    EXPECT_EQ(figures.processorCount(), 0);
    EXPECT_EQ(figures.processorName(), "");
    EXPECT_EQ(figures.memory().total, 0u);
    EXPECT_EQ(figures.graphicsName(), "");
    EXPECT_EQ(figures.network().adapter, "");
    EXPECT_TRUE(figures.volumes().isEmpty());
    EXPECT_EQ(figures.uptimeSeconds(), 0);
}

TEST(HostFigures, AgreesWithTheToolsOfThisComputer) {
    const HostFigures figures;
    // Total, used, free, shared, cache, available. Other programs take and give memory between two readings.
    const auto memory = [](int column) { return lineOf("free", {"-b"}, "Mem:").value(column).toLongLong(); };
    // The total doesn't change while the system runs, so it has to fit exactly, unlike the
    // available memory below.
    EXPECT_EQ(qint64(figures.memory().total), memory(1));
    EXPECT_TRUE(waitUntil([&] { return std::abs(qint64(figures.memory().available) - memory(6)) < 200'000'000; }));

    // The space after the slash keeps out other mount points such as /boot. Word 1 of the line is
    // then the size in bytes.
    const QStringList root = lineOf("df", {"-B1", "--output=target,size,avail"}, "/ ");
    ASSERT_FALSE(figures.volumes().isEmpty());
    EXPECT_EQ(figures.volumes().first().path, "/");
    EXPECT_EQ(figures.volumes().first().total, root.value(1).toULongLong());
    // With --all the count doesn't depend on which processors this process may use.
    EXPECT_EQ(QString::number(figures.processorCount()), lineOf("nproc", {"--all"}, "").value(0));
}
