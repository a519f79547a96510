#include "ViewModels/UsbScanViewModel.h"

#include "Link/LinkTest.h"

class UsbScanViewModelTest : public LinkTest {
protected:
    UsbScanViewModelTest() {
        mayConnectByItself = false;
        QObject::connect(&viewModel, &UsbScanViewModel::gaveUp, [this] { ++surrenders; });
    }

    // How many requests have been made since the last call.
    qsizetype takeRequests() {
        return std::ranges::count_if(log.take(),
                                     [](const QByteArray &line) { return line.contains("UsbScanViewModel.attempt"); });
    }

    UsbScanViewModel viewModel{link, clock, main};
    int surrenders = 0;
};

TEST_F(UsbScanViewModelTest, AsksSixTimesTwoSecondsApart) {
    sleepAndLock.setLocked(true);
    viewModel.startConnection();
    clock.advance(9999ms);
    viewModel.startConnection();
    EXPECT_EQ(takeRequests(), 5);
    clock.advance(1ms);
    EXPECT_EQ(takeRequests(), 1);
    EXPECT_EQ(surrenders, 0);
    clock.advance(1min);
    EXPECT_EQ(takeRequests(), 0);
    EXPECT_EQ(surrenders, 1);

    // It can be asked anew.
    viewModel.startConnection();
    clock.advance(1min);
    EXPECT_EQ(takeRequests(), 6);
    EXPECT_EQ(surrenders, 2);

    // When the computer wakes, it asks by itself, and is content with one request that is granted.
    for (int wakings = 0; wakings < 2; ++wakings) {
        sleepAndLock.setLocked(false);
        EXPECT_EQ(takeRequests(), wakings == 0);
        clock.advance(1min);
        EXPECT_EQ(takeRequests(), 0);
        sleepAndLock.setLocked(true);
    }
    EXPECT_EQ(surrenders, 2);
}
