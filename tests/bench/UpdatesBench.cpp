// What a firmware of 1 GB costs. Needs some 4 GB in $TMPDIR.

#include "bench/Compare.h"
#include "device/AnsweringDevice.h"
#include "scenarios/Program.h"
#include "support/TestUpdates.h"
#include "Updates/MediaTek/SparseImage.h"

using namespace TestUpdates;

namespace {

// "super.img", sparse: eight times 128 MB of data with 16 MB of nothing behind them.
void makeImage(const QTemporaryDir &folder) {
    // Eight pieces of 144 MB make 1152 MB when expanded, 1024 MB of them random. Random bytes
    // cannot be shortened to a repeated value, whereas the zeros that truncate appends can. Only
    // super.img is left on the disk.
    shell(folder.path(),
          "head -c 128M /dev/urandom >piece; truncate -s 144M piece;"
          "for i in 1 2 3 4 5 6 7 8; do cat piece; done >plain; img2simg plain super.img; rm plain piece");
}

void expandSparseImageOf1GB(benchmark::State &state) {
    const QTemporaryDir folder;
    makeImage(folder);
    const QString sparse = folder.filePath("super.img"), raw = folder.filePath("raw");
    // The yardstick is simg2img, which expands the same file. The output is removed so that it
    // does not pile up or get overwritten.
    compare(
        state, 1.2, 1, [&] { expandSparseImage(sparse, raw); },
        [&] {
            QProcess::execute("simg2img", {sparse, raw});
        },
        [&] { QFile::remove(raw); });
}
BENCHMARK(expandSparseImageOf1GB)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

// Gives one file to whoever comes, as fast as that takes it, without holding it in memory.
class FileServer : public QTcpServer {
public:
    explicit FileServer(const QString &path) : file(path) {
        // No port is given, so the system picks a free one; serverPort() tells which.
        listen(QHostAddress::LocalHost);
        file.open(QFile::ReadOnly);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *socket = nextPendingConnection();
            // The next piece is read only when the last has left the socket's buffer, so at most
            // 16 MB wait in memory. At the file's end an empty piece is written, no further signal
            // follows and the chain stops.
            connect(socket, &QTcpSocket::bytesWritten, socket, [this, socket] {
                if (socket->bytesToWrite() == 0)
                    socket->write(file.read(16 << 20));
            });
            // Sending this header causes the first bytesWritten, which starts the chain above. The
            // length tells the receiver where the file ends, as the connection is not closed here.
            socket->write("HTTP/1.1 200 OK\r\nContent-Length: " + QByteArray::number(file.size()) + "\r\n\r\n");
        });
    }

private:
    QFile file;
};

// The real program downloads, unpacks and expands it.
void prepareFirmwareOf1GB(benchmark::State &state) {
    const QTemporaryDir folder;
    makeImage(folder);
    // The 0 stores the image without compressing it, and the m deletes the original, which saves a
    // second copy on the disk.
    shell(folder.path(), "zip -qm0 firmware.zip super.img");
    const FileServer files(folder.filePath("firmware.zip"));
    WebServer server;
    // The redirect leads the download from the small web server to the one that reads the file
    // piecemeal.
    server.answers["/soc_MT"] =
        "302 Found\r\nContent-Length: 0\r\nLocation: http://127.0.0.1:" + QByteArray::number(files.serverPort()) +
        "/\r\n\r\n";
    VirtualBus bus;
    AnsweringDevice device(bus);
    Program program;
    program.setSettings({{"updateManifestAddress", server.address("/manifest")}});
    installScript(program.dataFolder() + "/mtk/mtk", "echo Wrote it");
    program.startAtHome(device);
    publish(server, {"soc_MT"});
    device.sendLine(versionReport("MT_Velmora"));
    program.hover("UPDATE");

    for ([[maybe_unused]] auto _ : state) {
        const qsizetype before = program.memory();
        qsizetype most = before;
        state.counters["longest pause ms"] = program.longestPauseDuring([&] {
            program.click("UPDATE");
            // Called again and again, this also samples the memory. It therefore asks the device
            // without waiting, or the samples would lie too far apart to catch a peak.
            const auto isPrepared = [&] {
                most = std::max(most, program.memory());
                return device.expect("MTKFirmwareData", std::chrono::seconds(0));
            };
            // The second call doubles the time allowed, and does not run if the first has
            // succeeded.
            if (!eventually(isPrepared) && !eventually(isPrepared))
                state.SkipWithError("the firmware was not prepared");
        });
        // The highest sample counts, not the last: from 200 MB with a peak of 240 MB, the growth
        // is 40 MB, even if all of it is given back.
        state.counters["growth MB"] = double(most - before) / 1e6;
        state.counters["limit MB"] = 50;
    }
}
BENCHMARK(prepareFirmwareOf1GB)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace
