/*
 * Runs the program's own USB link against a device that answers by itself, the two joined by a
 * virtual bus, on a clock that the tests move. A test plugs the device in, advances the clock, and
 * then looks at what the link has passed upwards, what lies in the image folder and what the
 * device has kept. The fixture makes the bus part of the question whether everything is at rest,
 * so the checks don't run ahead of its thread.
 */
#include "Base/MainQueue.h"
#include "device/AnsweringDevice.h"
#include "Link/RecordedAudio.h"
#include "Link/UsbCentralManager.h"
#include "Platform/Files/Places.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QJsonDocument>

// The program's own link, and the device that answers by itself.
class ConversationTest : public testing::Test {
protected:
    // The hook outlives the fixture and refers to its bus, so the destructor has to replace it
    // before the bus goes.
    ConversationTest() {
        isElsewhereAtRest = [this] { return bus.isAtRest(); };
    }
    ~ConversationTest() override {
        isElsewhereAtRest = [] { return true; };
    }

    static DeviceMemory filledMemory() {
        DeviceMemory memory{.messages = {R"({"dataType":"UserData"})", R"({"dataType":"DPIData"})"}};
        for (const char *name : {"sea", "sky"}) {
            const ImageFileData header{.userId = 1, .imageType = "wallpaper", .wallpaper = {name}};
            // The bytes are the second letter of the name, 'e' for sea and 'k' for sky, so the two
            // pictures differ in content too.
            memory.pictures += {QJsonDocument::fromJson(toLine(header)).object(), QByteArray(100'000, name[1])};
        }
        return memory;
    }

    CapturedLog log;
    VirtualBus bus;
    AnsweringDevice device{bus, "D1", filledMemory()};
    TestClock clock;
    MainQueue main;
    RecordedAudio audio;
    SleepAndLock sleepAndLock;
    QStringList handled; // kinds of the messages for those above the link
    // The link asks for this through a lambda that reads it at each call, so a test may set it
    // after the link was made.
    bool knowsDevice = false;

    UsbBus usb;
    const LinkSurroundings surroundings = {
        .processReceivedMessage =
            [this](const QByteArray &line) { handled += QJsonDocument::fromJson(line)["dataType"].toString(); },
        .setReceiverActive = [](bool) {},
        .setTransferActive = [](bool) {},
        .isKnownDevice = [this](const QString &) { return knowsDevice; },
        .mayConnectByItself = [] { return true; },
        .audio = audio};
    // Declared last so that it is destroyed first, before the clock, queue and bus that it refers
    // to. It is optional so that a test can destroy it and build another on the same surroundings.
    std::optional<UsbCentralManager> link{std::in_place, main, clock, usb, sleepAndLock, surroundings};
};

TEST_F(ConversationTest, GivesTheComputerAllThatItHoldsWhileAPictureComesBack) {
    const QString file = writeFile(Places::dataFolder() + "/picture", QByteArray(200'000, '\n'));
    std::optional<bool> sent;
    QObject::connect(&link->usbManager, &UsbConnectionManager::androidHandshakeSubject, [&] {
        link->usbManager.sendImageFile(
            {.userId = 1, .imageLength = 200'000, .imageType = "wallpaper", .wallpaper = {"sun"}}, file,
            [&](bool success) { sent = success; });
    });

    device.plug();
    clock.advance(20s);
    EXPECT_TRUE(link->isConnected());
    EXPECT_EQ(handled, QStringList({"DeviceData", "UserData", "DPIData", "DeviceData"}));
    EXPECT_EQ(QDir(Places::imageFolder()).entryList(QDir::Files),
              QStringList({"1-wallpaper-sea.png", "1-wallpaper-sky.png"}));
    EXPECT_EQ(sent, true);
    // The two that it held and the new one, whose name "sun" matches neither.
    EXPECT_EQ(device.memory().pictures.size(), 3);
}

TEST_F(ConversationTest, StaysTogetherWhileNothingHappens) {
    knowsDevice = true;
    device.plug();
    clock.advance(600s);
    EXPECT_TRUE(link->isConnected());
    EXPECT_EQ(handled, QStringList({"DeviceData"}));
}

TEST_F(ConversationTest, ComesTogetherAgainSoonAfterTheProgramWasGoneWithoutAWord) {
    knowsDevice = true;
    device.plug();
    clock.advance(1s);
    ASSERT_TRUE(link->isConnected());
    link.reset(); // as in a crash
    link.emplace(main, clock, usb, sleepAndLock, surroundings);
    clock.advance(1s);
    EXPECT_TRUE(link->isConnected());

    // The program gives the device up at any of its own words, and begins anew two seconds later.
    std::atomic<int> left;
    // With `left` at 3, the third line brings it to 0 and resets the connection once; later lines
    // make it negative and do nothing.
    device.onLine = [&](const QByteArray &) {
        if (--left == 0)
            link->resetConnection();
    };
    for (int words = 1; words <= 4; ++words) {
        device.unplug();
        // The count is set only after the unplugging has settled, so that lines of the last round
        // don't use it up.
        settle();
        left = words;
        device.plug();
        clock.advance(6s);
        // Shows that the conversation did get as far as the chosen line, or the round would prove
        // nothing.
        EXPECT_LE(left, 0) << words;
        EXPECT_TRUE(link->isConnected()) << words;
    }
}
