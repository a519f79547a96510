#include "Observers/BrightnessObserver.h"
#include "ObserverTest.h"
#include "support/TestDisplay.h"

class BrightnessObserverTest : public ObserverTest {
protected:
    static QByteArray message(int device, int lap) {
        return R"({"method":"create","dataType":"BrightnessData","brightnessData":[{"userId":7,"deviceBrightness":)" +
               QByteArray::number(device) + R"(,"deviceAutoBrightness":false,"lapBrightness":)" +
               QByteArray::number(lap) + R"(,"lapAutoBrightness":false}]})";
    }

    TestDisplay display;
};

TEST_F(BrightnessObserverTest, ReportsEachNewPercent) {
    const BrightnessObserver observer(hub, main, constants, display);
    EXPECT_EQ(take(), QList<QByteArray>({message(50, 50)}));

    hub.deviceBrightness = 80;
    for (const float level : {0.504f, 0.506f, 0.f, 0.004f, 1.f}) {
        display.level = level;
        display.changes.notify();
        settle();
    }
    EXPECT_EQ(take(), QList<QByteArray>({message(80, 51), message(80, 1), message(80, 100)}));
}

TEST_F(BrightnessObserverTest, AnswersTheDevicesQuestion) {
    const BrightnessObserver observer(hub, main, constants, display);
    take();
    hub.processReceivedMessage(R"({"dataType":"Brightness_check"})");
    settle();
    EXPECT_EQ(take(), QList<QByteArray>({message(50, 50)}));

    constants.setCurrentUser({});
    log.take();
    hub.processReceivedMessage(R"({"dataType":"Brightness_check"})");
    settle();
    EXPECT_EQ(take(), QList<QByteArray>());
    EXPECT_EQ(log.take(),
              QList<QByteArray>({"#####-----DataCentralManager----Brightness_check---Skipping: no current user"}));
}
