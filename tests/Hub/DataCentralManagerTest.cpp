/*
 * Passes lines through the hub in both directions: received ones go to the handler of their
 * dataType, and those for the device are sent, held or refused. What leaves is collected in sent.
 * Work queued for the main thread runs in settle(), so that call has to come before a check that
 * depends on it.
 */
#include "Hub/DataCentralManager.h"
#include "Base/MainQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

class DataCentralManagerTest : public testing::Test {
protected:
    void connectDevice(bool connected = true) {
        hub.setReceiverActive(ReceiverType::usb, connected);
        settle();
    }

    CapturedLog log;
    MainQueue main;
    // Declared before hub so that it outlives the sender that appends to it.
    QList<QByteArray> sent;
    DataCentralManager hub{main, [this](const QByteArray &text) { sent += text; }};
};

TEST_F(DataCentralManagerTest, RoutesALineToItsHandler) {
    QStringList handled;
    hub.on("Here", [&](const Message &message) { handled << message.dataType; });
    hub.onMain("OnMain", [&](const Message &message) { handled << message.dataType; });
    for (const char *line :
         {R"({"dataType":"OnMain"})", R"(  {"dataType":"Here"} )", "AOA_HANDSHAKE", R"({"dataType":)",
          R"([{"dataType":"Here"}])", R"({"dataType":1})", R"({"dataType":"Other"})"})
        hub.processReceivedMessage(line);
    // OnMain came first but waits for the main queue, while Here ran at once. Of the lines without
    // a handler, only the object with an unknown type is logged.
    EXPECT_EQ(handled, QStringList({"Here"}));
    settle();
    EXPECT_EQ(handled, QStringList({"Here", "OnMain"}));
    EXPECT_EQ(log.take(), QList<QByteArray>({"#####-----DataCentralManager-----SPP----Unknown dataType: Other"}));
}

TEST_F(DataCentralManagerTest, SendsOnlyToADevice) {
    EXPECT_FALSE(hub.sendDataToDevice("{}"));
    connectDevice();
    EXPECT_TRUE(hub.sendDataToDevice("{}"));
    EXPECT_FALSE(hub.sendDataToDevice(""));
    connectDevice(false);
    EXPECT_FALSE(hub.sendDataToDevice("{}"));
    EXPECT_EQ(sent, QList<QByteArray>({"{}"}));
}

TEST_F(DataCentralManagerTest, HoldsMessagesDuringATransferAndSendsThemAfterwards) {
    const QByteArray setting = R"({"dataType":"DPIData"})", metrics = R"({"dataType":"systemMetrics"})",
                     quiet = R"({"dataType":"VolumeData","v":1})", loud = R"({"dataType":"VolumeData","v":9})";
    connectDevice();
    hub.beginRecording();
    hub.beginImageTransfer();
    // A message that is held counts as accepted too.
    for (const QByteArray &text : {quiet, setting, metrics, loud})
        EXPECT_TRUE(hub.sendDataToDevice(text));
    hub.endImageTransfer();
    EXPECT_TRUE(sent.isEmpty());
    hub.endRecording();
    // Nothing leaves until both the transfer and the recording have ended. The metrics are
    // dropped, and of the two volumes only the later one, v 9, is left.
    EXPECT_EQ(sent, QList<QByteArray>({setting, loud}));
}

TEST_F(DataCentralManagerTest, DropsWhatWaitsWhenTheDeviceGoes) {
    connectDevice();
    hub.beginImageTransfer();
    hub.sendDataToDevice(R"({"dataType":"DPIData"})");
    connectDevice(false);
    // A new connection starts empty: what waited for the former one must not reach it.
    connectDevice();
    hub.endImageTransfer();
    EXPECT_TRUE(sent.isEmpty());
}

TEST_F(DataCentralManagerTest, NeverPrintsWhatThePersonWrote) {
    connectDevice();
    // Once sent straight away and once held, so that the log of both paths is checked.
    for (const bool isHeld : {false, true}) {
        if (isHeld)
            hub.beginRecording();
        for (const char *type :
             {"clipBoard", "ClipboardPaste", "KeyboardTypingData", "RapidData", "calendarEventsResponse"})
            hub.sendDataToDevice(QByteArray(R"({"content":"secret","dataType":"TYPE"})").replace("TYPE", type));
    }
    for (const QByteArray &line : log.take())
        EXPECT_FALSE(line.contains("secret")) << line.constData();
}
