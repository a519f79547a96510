/*
 * Plays the device's side of the line protocol against the connection manager: greetings,
 * heartbeats, pictures both ways, packages, recordings and closings, with failing writes and
 * pulled cables in between. Most tests begin with connectDevice(), let the work run out with
 * settle() or clock.advance(), and then compare the lines handed on (handled), the connection
 * changes (statuses) and the bytes that the device got. Limits are tested from both sides: the
 * clock stops shortly before one, nothing may have happened yet, and the last step reaches it.
 */
#include "LinkTest.h"

#include "Base/SystemClock.h"
#include "Platform/Files/Places.h"
#include "support/TestFiles.h"

#include <QDir>

#include <malloc.h>

namespace {

const QByteArray hostClosing = R"({"method":"update","dataType":"HostClosingData","hostClosing":true})";
const QByteArray clientClosing = R"({"method":"update","dataType":"ClientClosingData","clientClosing":true})";

// It can be switched into accessory mode, but is no Velmora.
const UsbDescription anyPhone{.vendor = 0x04E8, .product = 1, .accessoryVersion = 1};

// Each call writes to the same path, so a test can't have two different files at once.
QString fileWith(const QByteArray &bytes) { return writeFile(Places::dataFolder() + "/to-send", bytes); }

// The length is only what the header claims. Tests pass one that doesn't fit the bytes to see how
// the link copes.
ImageFileData wallpaper(const QString &name, qint64 length) {
    return {.userId = 3, .imageLength = length, .imageType = "wallpaper", .wallpaper = {name}};
}

QByteArray header(const ImageFileData &image) { return toLine(ImageFileModel{"create", "ImageFileData", image}); }

// The name is that of the stored file, such as 3-wallpaper-Beach.png, not the one in the header.
QByteArray answer(bool isStored, const QString &type, const QString &name) {
    return toLine(ImageReceivedModel{"update", "ImageReceivedData", {isStored, type, name}});
}

} // namespace

class UsbConnectionManagerTest : public LinkTest {
protected:
    void sendLine(const QByteArray &line) { link.usbManager.sendLine(line); }
};

TEST_F(UsbConnectionManagerTest, KeepsTheLineAliveAndNoticesSilence) {
    connectDevice();
    // Ten beats 2 s apart make 20 s, twice the silence that ends a connection, so each answer has
    // to start the count anew.
    for (int beats = 0; beats < 10; ++beats) {
        clock.advance(2s);
        EXPECT_EQ(device.takeWritten(), "HEARTBEAT_FROM_MAC\n");
        device.sendLine("HEARTBEAT_FROM_ANDROID");
        settle();
    }
    int paused = 0;
    QObject::connect(&link.usbManager, &UsbConnectionManager::sessionPausedSubject, [&] { ++paused; });
    clock.advance(9900ms);
    EXPECT_EQ(statuses, QList<bool>({true}));
    clock.advance(100ms);
    EXPECT_EQ(statuses, QList<bool>({true, false}));
    EXPECT_EQ(paused, 1);
    EXPECT_FALSE(link.androidAppActive());
    EXPECT_TRUE(handled.isEmpty());
}

TEST_F(UsbConnectionManagerTest, HandsOnEveryLineThatIsNotForItself) {
    connectDevice();
    QList<QByteArray> published;
    QObject::connect(&link.usbManager, &UsbConnectionManager::receivedDataSubject,
                     [&](const QByteArray &line) { published += line; });
    // The closing belongs among these because its value is false; only with true does it end the
    // connection.
    const QList<QByteArray> lines = {"ANDROID_CONNECTED_ACK", R"({"dataType":"DeviceIdentityCard"})",
                                     R"({"dataType":"ClientClosingData","clientClosing":false})",
                                     R"({"dataType":"MouseData"})"};
    for (const QByteArray &line : lines)
        device.sendLine(line);
    // From here on the lines are for the link itself and must appear in neither list.
    for (const char *own : {"HEARTBEAT_FROM_ANDROID", "IMAGE_READY"})
        device.sendLine(own);
    device.sendLine(answer(true, "wallpaper", "x"));
    device.sendLine(header(wallpaper("x", 0)));
    settle();
    EXPECT_EQ(handled, lines);
    EXPECT_EQ(published, lines);
}

TEST_F(UsbConnectionManagerTest, GetsDataThatEndsOnAFullPacket) {
    connectDevice();
    // With its newline each line fills exactly this many bytes, a multiple of 512, so no short
    // packet tells the reader that the data has ended.
    for (const int size : {512, 1024, 5120, 16384, 16896, 20480}) {
        const QByteArray line(size - 1, 'x');
        device.sendLine(line);
        settle();
        // The exchange empties handled for the next size, and comparing inside EXPECT_TRUE keeps a
        // failure from printing thousands of bytes.
        EXPECT_TRUE(std::exchange(handled, {}) == QList({line})) << size;
    }
}

TEST_F(UsbConnectionManagerTest, AsksForAGreetingOnlyADeviceThatWasFoundInAccessoryMode) {
    device.plug();
    clock.advance(6s);
    link.resetConnection(); // a screen that appears meanwhile does this
    clock.advance(8s);
    // In 14 s this device, which the program switched into accessory mode itself, is sent no
    // closing. takeLines() leaves out the heartbeats that takeWritten() shows.
    EXPECT_EQ(takeLines(), QList<QByteArray>({"MAC_APP_STARTED"}));
    device.unplug();

    UsbDevice left(bus, UsbDevice::accessory);
    // This one is in accessory mode from the start, and when it stays silent it is sent
    // hostClosing within 6 s.
    left.plug();
    clock.advance(6s);
    EXPECT_TRUE(left.takeWritten().contains(hostClosing));
}

TEST_F(UsbConnectionManagerTest, AnnouncesItsStartUntilThatHasLeft) {
    // While writes are held, MAC_APP_STARTED can't leave. It is therefore still owed when the
    // device is first plugged in again, and no longer the second time.
    device.holdWrites(true);
    device.plug();
    clock.advance(1s);
    device.unplug();
    device.holdWrites(false);
    for (const bool isAnnounced : {true, false}) {
        device.plug();
        clock.advance(3s);
        EXPECT_EQ(takeLines().contains("MAC_APP_STARTED"), isAnnounced);
        device.unplug();
    }
}

TEST_F(UsbConnectionManagerTest, HoldsTheDeviceBackWhileTheProgramIsBehind) {
    connectDevice();
    constexpr int sentLines = 30'000;
    // Counted on the link's thread and read here, hence atomic. The two counters below are touched
    // only on the main thread.
    std::atomic<int> read = 0;
    int done = 0, mostWaiting = 0;
    handle = [&](const QByteArray &) {
        ++read;
        main.post([&] { mostWaiting = std::max(mostWaiting, read - done++); });
    };
    device.send(QByteArray(99, 'x').append('\n').repeated(sentLines));
    // Yielding runs no events, so the posted calls pile up as they would behind a busy main
    // thread.
    while (read < 500)
        std::this_thread::yield();
    // Goes on until the count has stood still for 50 ms, which means that the link has stopped
    // reading. At least 500 lines are read by now, so the loop runs at least once.
    for (int before = 0; before != read; std::this_thread::sleep_for(50ms)) // the main thread hangs
        before = read;
    EXPECT_TRUE(waitUntil([&] { return done == sentLines; }));
    // If the link didn't hold back, nearly all 30,000 lines could be waiting at once.
    EXPECT_LT(mostWaiting, 11'000);
}

TEST_F(UsbConnectionManagerTest, GoesOnMovingThePointerWhileTheMainThreadHangs) {
    connectDevice();
    constexpr int moves = 5000;
    std::atomic<int> done = 0;
    handle = [&](const QByteArray &) { ++done; };
    device.send(QByteArray(99, 'x').append('\n').repeated(moves));
    const SystemClock real;
    // The main thread handles no events here, so the count can only rise if handle is called on
    // another thread. Real time limits the wait, because the test clock moves only when told to; a
    // failure then ends the loop instead of hanging.
    for (const auto start = real.elapsed(); done < moves && real.elapsed() - start < patience;)
        std::this_thread::yield();
    EXPECT_EQ(done, moves);
    settle();
}

TEST_F(UsbConnectionManagerTest, GoesOnWhereAWriteHasStopped) {
    connectDevice();
    // The number says how many bytes still leave before the write fails: 3, then 4, then none,
    // which makes "0123456". Each failure costs a pause of 500 ms, so the rest follows after 1.5
    // s, beginning at the 7 and repeating nothing.
    device.failWrite(UsbDevice::Fault::Error, 3);
    device.failWrite(UsbDevice::Fault::Stall, 4);
    device.failWrite(UsbDevice::Fault::Error);
    sendLine("0123456789");
    sendLine("next");
    clock.advance(1400ms);
    EXPECT_EQ(device.takeWritten(), "0123456");
    clock.advance(100ms);
    EXPECT_EQ(takeLines(), QList<QByteArray>({"789", "next"}));
}

TEST_F(UsbConnectionManagerTest, EndsWhenALineCannotLeave) {
    for (const bool markInactive : {false, true}) {
        connectDevice();
        statuses.clear();
        // Five failures are the limit for one line. The first lets "li" through, and the four
        // pauses of 500 ms between the tries put the last failure at 2 s.
        for (int tries = 0; tries < 5; ++tries)
            device.failWrite(UsbDevice::Fault::Error, tries == 0 ? 2 : 0);
        link.usbManager.sendLine("line", markInactive);
        sendLine("next");
        clock.advance(1900ms);
        EXPECT_EQ(device.takeWritten(), "li");
        clock.advance(100ms);
        EXPECT_EQ(statuses.contains(false), markInactive);
        // If the connection stays, a newline first ends the cut "li", which gives the empty line,
        // and "next" follows. If it ends, "next" is dropped.
        EXPECT_EQ(takeLines(), markInactive ? QList<QByteArray>() : QList<QByteArray>({"", "next"}));
        clock.advance(2s); // a closed device is opened again
        // On a connection that was ended, the newline still owed to "li" goes out after the
        // reopening, ahead of the heartbeat, so that the two don't run together.
        EXPECT_EQ(device.takeWritten(), markInactive ? "\nHEARTBEAT_FROM_MAC\n" : "HEARTBEAT_FROM_MAC\n");
        device.unplug();
        settle();
    }
}

TEST_F(UsbConnectionManagerTest, LetsAcceptedLinesLeaveBeforeItEnds) {
    // A reset, or a closing that came from the device, sends it no hostClosing; the other two ends
    // do, after the last accepted line. The shutdown must stay the last case, since no start is
    // accepted after it.
    const struct {
        const char *how;
        std::function<void()> end;
        QList<QByteArray> lines;
    } cases[] = {
        {"reset", [this] { link.resetConnection(); }, {"last"}},
        {"closing",
         [this] {
             device.sendLine(clientClosing);
             settle();
         },
         {"last"}},
        {"flasher", [this] { link.releaseForFlasher("test"); }, {"last", hostClosing}},
        {"shutdown", [this] { link.shutdownForAppTermination(); }, {"last", hostClosing}},
    };
    for (const auto &[how, end, lines] : cases) {
        connectDevice();
        statuses.clear();
        sendLine("last");
        end();
        sendLine("too late");
        settle();
        EXPECT_EQ(takeLines(), lines) << how;
        EXPECT_EQ(statuses, QList<bool>({false})) << how;
        EXPECT_FALSE(link.isConnected()) << how;
        device.unplug();
        settle();
    }
    EXPECT_FALSE(link.requestServerStart("test"));
}

TEST_F(UsbConnectionManagerTest, LeavesTheDeviceWithNoPictureToWaitFor) {
    connectDevice();
    const QByteArray picture(40'000, 'x');
    link.usbManager.sendImageFile(wallpaper("Beach", picture.size()), fileWith(picture), done);
    sendLine("held");
    settle();
    takeLines();
    link.releaseForFlasher("test");
    // The header has promised 40,000 bytes, so they are written although IMAGE_READY never came.
    // Otherwise the device would take the held line and the closing for part of the picture. As no
    // answer confirms it, the sending still counts as failed.
    EXPECT_EQ(device.takeWritten(), picture + "held\n" + hostClosing + '\n');
    EXPECT_EQ(sent, false);
}

TEST_F(UsbConnectionManagerTest, HandlesNothingMoreAfterAReset) {
    connectDevice();
    handle = [this](const QByteArray &line) {
        handled += line;
        link.resetConnection();
    };
    // Both lines go in one piece, so "after" may have been read already when the handler for
    // "before" resets the link. It must be dropped all the same.
    device.send("before\nafter\n");
    settle();
    EXPECT_EQ(handled, QList<QByteArray>({"before"}));
}

TEST_F(UsbConnectionManagerTest, QueuesOneStartBehindWhatIsUnderWay) {
    connectDevice();
    device.failWrite(UsbDevice::Fault::Error); // so that the closing takes a while
    sendLine("last");
    settle();
    link.resetConnection();
    // The closing is still waiting to write "last" again, so this start is queued behind it. Only
    // one can wait, and the second is refused.
    EXPECT_TRUE(link.requestServerStart("first"));
    EXPECT_FALSE(link.requestServerStart("second"));
    clock.advance(500ms);
    EXPECT_EQ(takeLines(), QList<QByteArray>({"last"}));
    device.sendLine("HEARTBEAT_FROM_ANDROID"); // the device has noticed nothing, and goes on
    settle();
    // There was no greet() this time: on the reopened link a heartbeat is enough to connect.
    EXPECT_TRUE(link.isConnected());
    EXPECT_EQ(takeLines().size(), 1) << "ConnectedData";
    EXPECT_EQ(statuses, QList<bool>({true, false, true}));
}

TEST_F(UsbConnectionManagerTest, TellsOfAFailedAttemptAndTriesAgain) {
    // Nothing is plugged in. The start is accepted all the same, and its failure is told only
    // after 2 s.
    EXPECT_TRUE(link.requestServerStart("test"));
    clock.advance(1900ms);
    EXPECT_TRUE(statuses.isEmpty());
    clock.advance(100ms);
    EXPECT_EQ(statuses, QList<bool>({false}));
    connectDevice();
}

TEST_F(UsbConnectionManagerTest, LeavesTheDebuggingInterfaceAlone) {
    UsbDescription debugged = UsbDevice::accessory;
    // Puts the debugging interface first and moves the accessory's own to second place, so simply
    // taking the first one would write to the wrong endpoint.
    debugged.interfaces[1] = std::exchange(debugged.interfaces[0], {0xFF, 0x42, 0x82, 0x02});
    debugged.interfaceCount = 2;
    UsbDevice other(bus, VirtualDevice::velmora, debugged);
    other.plug();
    clock.advance(1s);
    EXPECT_EQ(other.takeWritten(), "MAC_APP_STARTED\nHEARTBEAT_FROM_MAC\n");
}

TEST_F(UsbConnectionManagerTest, GivesUpAPhoneThatIsNoVelmora) {
    UsbDevice phone(bus, anyPhone);
    phone.plug();
    clock.advance(1s);
    // A line that is no greeting doesn't count as an answer: the phone is still sent the closing,
    // and the device plugged in later gets its turn.
    phone.send("Hello\n");
    clock.advance(10s);
    EXPECT_TRUE(phone.takeWritten().contains(hostClosing));
    device.plug();
    clock.advance(3s);
    greet();
    EXPECT_TRUE(link.isConnected());
}

TEST_F(UsbConnectionManagerTest, GivesUpAPhoneThatTakesNothing) {
    UsbDevice phone(bus, anyPhone);
    // A line is given up after five failed writes, so twenty outlast several lines and the phone
    // takes nothing meanwhile.
    for (int tries = 0; tries < 20; ++tries)
        phone.failWrite(UsbDevice::Fault::Error);
    phone.plug();
    clock.advance(4s);
    device.plug();
    clock.advance(3s);
    greet();
    EXPECT_TRUE(link.isConnected());
}

TEST_F(UsbConnectionManagerTest, GoesOnToTheNextDeviceWhenOneCannotBeOpened) {
    UsbDescription locked = VirtualDevice::velmora;
    locked.openError = -3;
    UsbDevice first(bus, locked);
    // Plugged in before the working device, so that the link has one it can't open in its way.
    first.plug();
    device.plug();
    clock.advance(5s);
    greet();
    EXPECT_TRUE(link.isConnected());
}

TEST_F(UsbConnectionManagerTest, TakesNoOtherDeviceForOneThatRestartsUntilThatIsBack) {
    connectDevice();
    VirtualDevice other(bus);
    other.plug();
    settle();
    // The last in the list is the one plugged in last, which is other.
    link.usbManager.leaveAlone({usb.devices().constLast().port});
    device.unplug();
    clock.advance(20s);
    EXPECT_EQ(other.takeWritten(), "");
    device.plug();
    clock.advance(5s);
    greet();
    EXPECT_TRUE(link.isConnected());
    // The exception ended when device came back, so with device gone again the other one is tried.
    device.unplug();
    clock.advance(5s);
    EXPECT_NE(other.takeWritten(), "");
}

TEST_F(UsbConnectionManagerTest, TakesADeviceInThePortOfOneThatItWasToLeaveAlone) {
    device.plug();
    settle();
    const USBDeviceInfo other = usb.devices().constLast();
    // Besides the port this names the boot and the device's number. Whatever is plugged in later
    // has another number, so it may be used although the port is the same.
    link.usbManager.leaveAlone({QSysInfo::bootUniqueId(), QString::number(other.id), other.port});
    device.unplug();
    connectDevice();
}

TEST_F(UsbConnectionManagerTest, TriesSilentDevicesInTurn) {
    UsbDevice phone(bus, anyPhone);
    phone.plug();
    clock.advance(1s);
    device.plug();
    for (int turns = 0; turns < 3; ++turns) {
        // Two silent devices take about a minute together, so within 65 s this one has had its
        // turn and been sent the closing that ends it.
        clock.advance(65s); // half a minute for each
        EXPECT_TRUE(takeLines().contains(hostClosing)) << turns;
    }
}

TEST_F(UsbConnectionManagerTest, StoresPicturesBetweenLines) {
    connectDevice();
    QStringList saved;
    QObject::connect(&link.usbManager, &UsbConnectionManager::imageFileSaved,
                     [&](const ImageFileData &, const QString &fileName) { saved += fileName; });
    // A picture byte taken for text would show up as an empty line in handled. In the loop "after"
    // follows directly behind the last byte, so only the length in the header tells where the
    // picture ends.
    const QByteArray picture = QByteArray(20'000, '\n') + "end";
    // An empty name is replaced by the type, giving 3-wallpaper-wallpaper.png. A name that would
    // lead out of the folder is refused, but its bytes are still read to the end, or "after" would
    // not arrive as a line.
    const struct {
        QString name;
        bool isStored;
    } cases[] = {{"Beach", true}, {"", true}, {"../Beach", false}};
    for (const auto &[name, isStored] : cases) {
        device.sendLine("before");
        device.sendLine(header(wallpaper(name, picture.size())));
        settle();
        EXPECT_EQ(takeLines(), QList<QByteArray>({"IMAGE_READY"}));
        device.send(picture + "after\n");
        settle();
        const QString file = "3-wallpaper-" + (name.isEmpty() ? "wallpaper" : name) + ".png";
        EXPECT_EQ(takeLines(), QList<QByteArray>({answer(isStored, "wallpaper", file)}));
        EXPECT_EQ(contentOf(Places::imageFolder() + '/' + file), isStored ? picture : "");
    }
    EXPECT_EQ(handled, QList<QByteArray>({"before", "after", "before", "after", "before", "after"}));
    EXPECT_EQ(saved, QStringList({"3-wallpaper-Beach.png", "3-wallpaper-wallpaper.png"}));
    // QDir sorts by name, so this holds only as long as the cases are saved in alphabetical order.
    EXPECT_EQ(QDir(Places::imageFolder()).entryList(QDir::Files), saved);
}

TEST_F(UsbConnectionManagerTest, GoesOnReadingWhateverLengthAPictureIsSaidToHave) {
    connectDevice();
    // Such a length is refused at once: no IMAGE_READY goes out, and what follows is read as
    // lines.
    device.sendLine(header(wallpaper("Beach", 1LL << 60)));
    device.sendLine("next");
    settle();
    EXPECT_EQ(takeLines(), QList<QByteArray>({answer(false, "wallpaper", "3-wallpaper-Beach.png")}));
    EXPECT_EQ(handled, QList<QByteArray>({"next"}));

    device.sendLine(header(wallpaper("Beach", 60'000'000)));
    // The lines are swallowed as picture bytes. One each second means that the picture never
    // stalls, and 60 of them come nowhere near the promised length, so only a limit on the whole
    // time can end it.
    for (int seconds = 0; seconds < 60; ++seconds) {
        device.sendLine("lost");
        clock.advance(1s);
    }
    device.sendLine("next");
    settle();
    EXPECT_EQ(handled, QList<QByteArray>({"next", "next"}));
}

TEST_F(UsbConnectionManagerTest, EndsARecordingWhoseEndWasLost) {
    connectDevice();
    const QByteArray move = R"({"dataType":"MouseData"})";
    audio.isOpen = true;
    device.sendLine("recording");
    device.send("sound");
    device.sendLine(move);
    clock.advance(900ms);
    device.send("more sound");
    clock.advance(9s);
    EXPECT_EQ(audio.sound, "soundmore sound");
    // The last sound was 9 s ago, and ten steps of 100 ms make it 10 s. The recording must be open
    // before each step and closed after the last, so the lines in between don't put its end off.
    for (int lines = 0; lines < 10; ++lines) {
        EXPECT_TRUE(audio.isOpen);
        device.sendLine(move);
        clock.advance(100ms);
    }
    EXPECT_FALSE(audio.isOpen);
    EXPECT_EQ(audio.stopped, 1);
    EXPECT_EQ(handled, QList<QByteArray>({"recording"}) + QList<QByteArray>(11, move));
}

TEST_F(UsbConnectionManagerTest, GivesUpAPictureOrARecordingThatStops) {
    connectDevice();
    device.sendLine(header(wallpaper("Beach", 100)));
    device.send("half");
    settle();
    takeLines();
    // A picture may stall for 15 s, longer than the 10 s of silence that otherwise end a
    // connection, and the connection has to outlive it.
    clock.advance(14900ms);
    EXPECT_EQ(device.takeWritten(), "") << "no heartbeat meanwhile";
    clock.advance(100ms);
    EXPECT_EQ(takeLines(), QList<QByteArray>({answer(false, "wallpaper", "3-wallpaper-Beach.png")}));

    audio.isOpen = true;
    device.sendLine("recording");
    clock.advance(9s);
    // Keeps the connection from ending for silence, but not the recording, which closes 10 s after
    // it began.
    device.sendLine("HEARTBEAT_FROM_ANDROID");
    clock.advance(900ms);
    EXPECT_TRUE(audio.isOpen);
    clock.advance(100ms);
    EXPECT_FALSE(audio.isOpen);
    device.sendLine("line");
    settle();
    EXPECT_EQ(handled, QList<QByteArray>({"recording", "line"}));
    EXPECT_TRUE(link.isConnected());
}

TEST_F(UsbConnectionManagerTest, SendsPicturesOneAfterAnotherAndHoldsTheLinesBack) {
    connectDevice();
    const QByteArray picture(40'000, 'x');
    const QString file = fileWith(picture);
    link.usbManager.sendImageFile(wallpaper("Beach", picture.size()), file, done);
    link.usbManager.sendImageFile(wallpaper("Hills", picture.size()), file, done);
    sendLine("held");
    settle();
    // Only the first header has left. The second picture waits for the answer to the first, and
    // the line for the first one's bytes, since the device takes whatever follows IMAGE_READY for
    // the picture.
    EXPECT_EQ(takeLines(), QList<QByteArray>({header(wallpaper("Beach", picture.size()))}));

    device.sendLine("IMAGE_READY");
    settle();
    EXPECT_EQ(device.takeWritten(), picture + "held\n");
    // Checks that there is no result yet, not that the result is false: sent is empty until done
    // is called.
    EXPECT_FALSE(sent);
    clock.advance(12s);
    EXPECT_EQ(device.takeWritten(), "") << "neither a heartbeat nor the next picture";

    device.sendLine(answer(true, "wallpaper", "3-wallpaper-Beach.png"));
    settle();
    EXPECT_EQ(sent, true);
    EXPECT_EQ(takeLines(), QList<QByteArray>({header(wallpaper("Hills", picture.size()))}));
    device.sendLine("IMAGE_READY");
    settle();
    // Although it names another file, this ends the waiting, and the connection stays.
    device.sendLine(answer(false, "wallpaper", "another name"));
    settle();
    EXPECT_EQ(sent, false);
    EXPECT_TRUE(link.isConnected());
}

TEST_F(UsbConnectionManagerTest, ReportsAPictureThatHasNotArrived) {
    const QString file = fileWith("bytes");
    // The file holds 5 bytes, so a length of 6 can't be right. The device has 8 s to say that it
    // is ready and 15 s to answer after that. The last two cases must stay in this order at the
    // end, because nothing plugs the device in again.
    const struct {
        const char *what;
        qint64 length;
        std::function<void()> happens;
    } cases[] = {
        {"the file has another size", 6, [] {}},
        {"the device isn't ready", 5, [this] { clock.advance(8s); }},
        {"the device doesn't answer", 5,
         [this] {
             device.sendLine("IMAGE_READY");
             clock.advance(15s);
         }},
        {"the device begins anew", 5, [this] { greet(); }},
        {"the device leaves", 5, [this] { device.unplug(); }},
        {"there is no device", 5, [] {}},
    };
    connectDevice();
    for (const auto &[what, length, happens] : cases) {
        sent.reset();
        link.usbManager.sendImageFile(wallpaper("Beach", length), file, done);
        settle();
        happens();
        settle();
        EXPECT_EQ(sent, false) << what;
        sendLine("goes on");
        settle();
        // Only the end is compared, since headers or bytes of the picture may stand before the
        // line. Without a connection the line must not arrive.
        EXPECT_EQ(device.takeWritten().endsWith("goes on\n"), link.isConnected()) << what;
    }
}

TEST_F(UsbConnectionManagerTest, SendsAPackage) {
    connectDevice();
    const QByteArray package(100'000, 'p');
    link.usbManager.sendApk(fileWith(package), "1.2", "2026-03-14", done);
    sendLine("held");
    settle();
    // Unlike a picture, a package waits for no IMAGE_READY: header, bytes and ApkSentData follow
    // one another, and the held line comes last.
    EXPECT_EQ(device.takeWritten(),
              toLine(ApkFileModel{"create", "ApkFileData", {package.size(), "1.2", "2026-03-14"}}) + '\n' + package +
                  "{\"method\":\"update\",\"dataType\":\"ApkSentData\"}\nheld\n");
    EXPECT_EQ(sent, true);
    EXPECT_EQ(transfers, QList<bool>({true, false}));

    // The first path doesn't exist; the second can be opened, but reading from its start fails. In
    // neither case may even the header leave, or the device would wait for bytes that never come.
    for (const char *unreadable : {"/none", "/proc/self/mem"}) {
        link.usbManager.sendApk(unreadable, "1.2", std::nullopt, done);
        settle();
        EXPECT_EQ(sent, false);
        EXPECT_EQ(device.takeWritten(), "");
    }
    transfers.clear();

    for (int tries = 0; tries < 5; ++tries)
        device.failWrite(UsbDevice::Fault::Error);
    link.usbManager.sendApk(fileWith(package), "1.2", std::nullopt, done);
    clock.advance(2s);
    EXPECT_EQ(sent, false);
    EXPECT_EQ(transfers, QList<bool>({true, false}));
}

TEST_F(UsbConnectionManagerTest, LosesNothingAtAnyPlaceWhereTheCableIsPulled) {
    const QByteArray lines = "first\nsecond\n";
    // Cuts the 13 bytes at each place from 0 to 13. With 8 bytes, "first" and "se" arrive; there
    // is one newline, so only "first" is expected and the half line is dropped.
    for (qsizetype length = 0; length <= lines.size(); ++length) {
        connectDevice();
        handled.clear();
        device.send(lines.first(length));
        device.unplug();
        settle();
        const QList<QByteArray> whole = lines.first(length).split('\n').first(lines.first(length).count('\n'));
        EXPECT_EQ(handled, whole) << length;
        EXPECT_FALSE(link.isConnected());
    }
}

TEST_F(UsbConnectionManagerTest, AResetThatOvertakesTheNewsOfAPulledCableWaitsForNoWrite) {
    connectDevice();
    std::promise<void> busy, goOn;
    // The callback holds up the link's thread, and busy tells when it has got there. The line, the
    // unplugging and the reset below then all happen before the link can act on them.
    link.usbManager.sendApk("/none", "1.2", std::nullopt, [&](bool) {
        busy.set_value();
        goOn.get_future().wait();
    });
    busy.get_future().wait();
    sendLine("never written");
    device.unplug();
    EXPECT_TRUE(waitUntil([&] { return bus.isAtRest(); }));
    bool isClosed = false;
    link.resetConnection([&] { isClosed = true; });
    goOn.set_value();
    settle();
    // The clock has not moved, so the closing can't have waited for another try at the line that
    // will never leave.
    EXPECT_TRUE(isClosed);
}

TEST_F(UsbConnectionManagerTest, LeavesNothingBehindWhenTheCableIsPulledAgainAndAgain) {
    const auto count = [](const char *folder) { return QDir(folder).entryList(QDir::AllEntries).size(); };
    const auto cycle = [&](int times) {
        for (; times > 0; --times) {
            connectDevice();
            device.sendLine("line");
            sendLine("line");
            device.unplug();
            settle();
        }
        log.take();
    };
    // Lets whatever is created once and then kept come into being before the counting starts.
    cycle(50);
    const auto files = count("/proc/self/fd"), threads = count("/proc/self/task");
    const size_t memory = mallinfo2().uordblks;
    cycle(1000);
    EXPECT_EQ(count("/proc/self/fd"), files);
    EXPECT_EQ(count("/proc/self/task"), threads);
    // Some growth is allowed, about 1000 bytes a round, because the test's own lists, such as
    // handled, grow as well.
    EXPECT_LT(mallinfo2().uordblks, memory + 1'000'000);
    EXPECT_EQ(handled.size(), 1050);
}

TEST_F(UsbConnectionManagerTest, KeepsEveryLineWholeAndInOrderWhileAllRushesBothWays) {
    connectDevice();
    const QByteArray picture(100'000, '\n');
    QList<QByteArray> in, out;
    QByteArray bytes;
    for (int number = 0; number < 20'000; ++number) {
        in += R"({"method":"move","dataType":"MouseData","action":")" + QByteArray::number(number) + "\"}";
        bytes += in.last() + '\n';
        // True for 0, 4000, 8000, 12000 and 16000, hence the five answers expected below.
        if (number % 4000 == 0)
            bytes += header(wallpaper("Beach", picture.size())) + '\n' + picture;
    }

    link.usbManager.sendImageFile(wallpaper("Hills", picture.size()), fileWith(picture), done);
    settle();
    device.takeWritten();
    device.sendLine("IMAGE_READY");
    // The pieces are 1, 7, 49, 343, 2401, 6834 and so on bytes long, cutting lines, headers and
    // pictures at changing places. As 9973 is prime, the length never becomes 0, which would keep
    // the loop from ending.
    for (qsizetype begin = 0, length = 1; begin < bytes.size(); begin += length, length = length * 7 % 9973) {
        device.send(bytes.mid(begin, length));
        out += "line " + QByteArray::number(begin);
        sendLine(out.last());
    }
    settle();
    device.sendLine(answer(true, "wallpaper", "3-wallpaper-Hills.png"));
    settle();

    EXPECT_EQ(handled, in);
    EXPECT_EQ(sent, true);
    QByteArray written = device.takeWritten();
    // Shows that no line got in between the picture's bytes. They are then removed, because
    // splitting at newlines would turn them into 100,000 empty lines.
    EXPECT_EQ(written.count(picture), 1);
    written.remove(written.indexOf(picture), picture.size());
    EXPECT_EQ(written.count("IMAGE_READY\n"), 5);
    EXPECT_EQ(written.count("\"imageSyncDone\":true"), 5);
    QList<QByteArray> lines = written.split('\n');
    lines.removeIf([](const QByteArray &line) { return !line.startsWith("line "); });
    EXPECT_EQ(lines, out);
}
