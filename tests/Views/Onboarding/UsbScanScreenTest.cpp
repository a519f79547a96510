/*
 * Checks that a device is told of its connection exactly once and that the connection screen
 * follows. A device that is connected when the screen opens is disconnected first, so both tests
 * see the announcement come from a new connection.
 */
#include "Views/ScreenTest.h"

class UsbScanScreenTest : public ScreenTest {
protected:
    // Both lines are one byte string, so a count of 1 also proves that they follow each other
    // directly and in this order.
    const QByteArray announcement =
        "{\"method\":\"updateConnection\",\"dataType\":\"UsbConnectedData\",\"connectionStatus\":true}\n"
        "{\"method\":\"updateConnection\",\"dataType\":\"BluetoothConnectedData\",\"bluetoothConnectedData\":true}\n";
};

TEST_F(UsbScanScreenTest, TellsADeviceThatComesSoAndMovesOn) {
    open(ScreenType::usbScan);
    clock.advance(1min);
    connectDevice();
    EXPECT_EQ(device.takeWritten().count(announcement), 1);
    clock.advance(400ms);
    EXPECT_EQ(navigation.path(), QList({ScreenType::usbScan, ScreenType::bluetoothScan}));
}

TEST_F(UsbScanScreenTest, ConnectsADeviceAnewThatIsConnectedAlready) {
    open(ScreenType::bluetoothScan);
    connectDevice();
    navigation.push(ScreenType::usbScan);
    settle();
    // Opening the screen has dropped the connection. The record is not emptied here, so the count
    // below also covers what was written before.
    EXPECT_FALSE(link.isConnected());
    clock.advance(1s);
    connectDevice();
    EXPECT_EQ(device.takeWritten().count(announcement), 1);
}
