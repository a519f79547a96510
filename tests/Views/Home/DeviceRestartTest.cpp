#include "Views/ScreenTest.h"

using DeviceRestartTest = ScreenTest;

TEST_F(DeviceRestartTest, ReleasesWhatTheDeviceHeldDown) {
    startAtHome();
    device.sendLine(R"({"method":"move","dataType":"MouseData","action":"LEFT_DOWN"})");
    settle();
    EXPECT_TRUE(input.take().endsWith("+left"));
    device.sendLine("AOA_HANDSHAKE_FROM_ANDROID:Ready");
    settle();
    EXPECT_EQ(input.take(), "-left");
}
