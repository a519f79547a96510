/*
 * Measures what messages cost in both directions. Received lines go through the LinkReader and the
 * hub to a handler, beside a bare JSON parse; records to send become text, beside text joined by
 * hand. compare() sets the best times of both in relation. Another benchmark runs a link over a
 * virtual bus and times a pointer line from its sending to its handler while the main thread is
 * busy. A record that can't be read or a text that differs ends the program.
 */
#include "Base/MainQueue.h"
#include "Base/SystemClock.h"
#include "bench/Compare.h"
#include "device/AnsweringDevice.h"
#include "Hub/DataCentralManager.h"
#include "Link/LinkReader.h"
#include "Link/RecordedAudio.h"
#include "Link/UsbCentralManager.h"
#include "Models/Applications.h"
#include "Models/DeviceState.h"
#include "Models/Keys.h"
#include "Models/Levels.h"
#include "Models/Pointer.h"
#include "support/TestClock.h"

#include <QJsonDocument>

#include <future>
#include <semaphore>

namespace {

constexpr auto pointerMove = R"({"method":"update","dataType":"MouseData","action":"MOVE:3.5,-1.25"})";

// Passes lines on to the hub and ignores the reader's other events, so that little but the way of
// a line is measured. It keeps a reference, so the hub must outlive it.
struct LinesToHub : LinkReader::Events {
    explicit LinesToHub(DataCentralManager &hub) : hub(hub) {}
    void firstLineReceived(bool) override {}
    void handshakeStarted(const QByteArray &) override {}
    void identityReceived(const QString &) override {}
    void deviceClosing() override {}
    void imageReady() override {}
    void imageAnswered(const ImageReceivedData &) override {}
    bool storeImage(const ImageFileData &, const QByteArray &, const QString &) override { return false; }
    void lineReceived(const QByteArray &line) override { hub.processReceivedMessage(line); }
    void reply(const QByteArray &) override {}

    DataCentralManager &hub;
};

// A line from the device on its whole way, from its bytes to the record that its handler gets, beside a parse of the
// line alone.
template <RecordType T>
void receive(benchmark::State &state, const QByteArray &line) {
    MainQueue main;
    SystemClock clock;
    RecordedAudio audio;
    DataCentralManager hub(main, [](const QByteArray &) {});
    LinesToHub events(hub);
    LinkReader reader(clock, main, audio, events);
    // The handler is registered under the name in the line, as the record type can have another: a
    // ShortcutsKeyData comes as "SwipeAndTapData". The line must be one that parses as T.
    hub.on(fromLine<T>(line)->dataType, [](const Message &message) {
        // A line that arrived but couldn't be read as T would otherwise just look fast.
        if (!message.as<T>())
            std::abort();
    });
    // The reader needs the line break to see where the line ends; the bare parse does without.
    const QByteArray bytes = line + '\n';
    const auto ours = [&] { reader.receive(bytes); };
    compare(state, 2, 100, ours, [&] { benchmark::DoNotOptimize(QJsonDocument::fromJson(line)); });
}

// A message to the device, beside the same text put together by hand.
template <RecordType T, class ByHand>
void send(benchmark::State &state, const T &message, ByHand byHand) {
    // Checked once, before the measurement: both sides must give the same bytes, down to the order
    // of the fields, or the ratio would mean nothing.
    if (toLine(message) != byHand())
        std::abort();
    compare(
        state, 2, 100, [&] { benchmark::DoNotOptimize(toLine(message)); }, [&] { benchmark::DoNotOptimize(byHand()); });
}

QByteArray text(bool value) { return value ? "true" : "false"; }

} // namespace

static void receivePointerMove(benchmark::State &state) { receive<MouseData>(state, pointerMove); }
static void receiveScroll(benchmark::State &state) {
    receive<ShortcutsKeyData>(state, R"({"method":"update","dataType":"SwipeAndTapData",)"
                                     R"("keyDetails":{"id":0,"name":"Scroll Vertical","windows":"","macKey":"12.5"}})");
}
static void receiveTyping(benchmark::State &state) {
    receive<KeyboardTypingDataModel>(state, R"({"method":"typing","dataType":"KeyboardTypingData","typedKeys":"a"})");
}

static void receiveBattery(benchmark::State &state) {
    receive<BatteryDetailsDataRequest>(state,
                                       R"({"batteryLeft":"3 h 20 min","batterPercentage":64,"batterySaverOn":false,)"
                                       R"("dataType":"BatteryDetailsData","method":"update"})");
}

// From the last byte of a pointer line on the bus to its handler, in milliseconds, while the main thread has no time.
// With a `size` the line is filled up to so many bytes: one that ends on a full USB packet has no end to be seen.
static void reachHandler(benchmark::State &state, int size, double limit) {
    // One byte is left for the line break: a size of 512 gives 511 bytes of JSON and blanks, which
    // a parser skips at the end. A size of 0 gives a width of -1, and the line stays as it is.
    const QByteArray line = QByteArray(pointerMove).leftJustified(size - 1);
    VirtualBus bus;
    AnsweringDevice device(bus);
    MainQueue main;
    SystemClock clock;
    RecordedAudio audio;
    SleepAndLock sleepAndLock;
    DataCentralManager hub(main, [](const QByteArray &) {});
    // Starts at 0, so acquire() waits for the handler. The next line is sent after that, so one
    // permit is enough.
    std::binary_semaphore handled(0);
    hub.on("MouseData", [&](const Message &) { handled.release(); });
    UsbBus usb;
    UsbCentralManager link(main, clock, usb, sleepAndLock,
                           {.processReceivedMessage = [&](const QByteArray &line) { hub.processReceivedMessage(line); },
                            .setReceiverActive = [](bool) {},
                            .setTransferActive = [](bool) {},
                            .isKnownDevice = [](const QString &) { return true; },
                            .mayConnectByItself = [] { return true; },
                            .audio = audio});
    device.plug();
    if (!waitUntil([&] { return link.isConnected(); }))
        std::abort();

    std::vector<double> times;
    for ([[maybe_unused]] auto _ : state) {
        // This must be a thread of its own: a deferred task would never become ready in the loop
        // below.
        auto moves = std::async(std::launch::async, [&] {
            for (int i = 0; i < 1000; ++i) {
                times.push_back(millisecondsOf([&] {
                    device.sendLine(line);
                    handled.acquire();
                }));
                // A rest between lines, so that one doesn't follow hard on the last.
                std::this_thread::sleep_for(2ms);
            }
        });
        // Keeps the main thread busy without running its events. A handler that needed this thread
        // would never be called, and acquire() would wait for ever.
        while (moves.wait_for(0s) != std::future_status::ready) {
        }
    }
    // Once the future is ready, the other thread's times can be read here. Of 1000 sorted times
    // the median is the one at index 500, and "99%" the one at index 990.
    state.counters["median"] = percentile(times, 50);
    state.counters["99%"] = percentile(times, 99);
    state.counters["limit"] = limit;
}

static void sendIdleState(benchmark::State &state) {
    const IdleDialogStateRequest message{"update", "IdelDialogState", true};
    send(state, message, [&] {
        return QByteArray(R"({"method":")" + message.method.toUtf8() + R"(","dataType":")" + message.dataType.toUtf8() +
                          R"(","status":)" + text(message.status) + "}");
    });
}
static void sendVolume(benchmark::State &state) {
    // With a single volume the text by hand needs no commas between entries. It doesn't escape the
    // names either, which works as long as they contain no quotes or backslashes.
    const VolumeDataModel message{"create", "VolumeData", {{1, 45, false}}};
    send(state, message, [&] {
        const VolumeData &volume = message.volumeData[0];
        return QByteArray(R"({"method":")" + message.method.toUtf8() + R"(","dataType":")" + message.dataType.toUtf8() +
                          R"(","volumeData":[{"userId":)" + QByteArray::number(volume.userId) + R"(,"lapVolume":)" +
                          QByteArray::number(volume.lapVolume) + R"(,"lapMuted":)" + text(volume.lapMuted) + "}]}");
    });
}
static void sendCurrentApplication(benchmark::State &state) {
    const CurrentApplicationDataModel message{"trigger", "ApplicationCurrentData", {{1, 2, "Safari", true, false}}};
    send(state, message, [&] {
        const ApplicationCurrentData &application = message.applicationCurrentData[0];
        return QByteArray(R"({"method":")" + message.method.toUtf8() + R"(","dataType":")" + message.dataType.toUtf8() +
                          R"(","applicationCurrentData":[{"userId":)" + QByteArray::number(application.userId) +
                          R"(,"applicationId":)" + QByteArray::number(application.applicationId) +
                          R"(,"applicationName":")" + application.applicationName.toUtf8() + R"(","openShortcut":)" +
                          text(application.openShortcut) + R"(,"openKeyboard":)" + text(application.openKeyboard) +
                          "}]}");
    });
}

// compare() sets the time of each iteration itself, hence UseManualTime().
BENCHMARK(receivePointerMove)->UseManualTime()->Iterations(3000);
BENCHMARK(receiveScroll)->UseManualTime()->Iterations(3000);
BENCHMARK(receiveTyping)->UseManualTime()->Iterations(3000);
BENCHMARK(receiveBattery)->UseManualTime()->Iterations(3000);
// The numbers are the size in bytes and the limit in milliseconds; 20480 bytes are 40 packets of
// 512. One iteration is enough, as it sends 1000 lines.
BENCHMARK_CAPTURE(reachHandler, short, 0, 1)->Unit(benchmark::kSecond)->Iterations(1);
BENCHMARK_CAPTURE(reachHandler, onePacket, 512, 10)->Unit(benchmark::kSecond)->Iterations(1);
BENCHMARK_CAPTURE(reachHandler, fortyPackets, 20480, 10)->Unit(benchmark::kSecond)->Iterations(1);
BENCHMARK(sendIdleState)->UseManualTime()->Iterations(3000);
BENCHMARK(sendVolume)->UseManualTime()->Iterations(3000);
BENCHMARK(sendCurrentApplication)->UseManualTime()->Iterations(3000);
