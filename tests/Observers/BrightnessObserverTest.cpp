#include "Observers/BrightnessObserver.h"
#include "ObserverTest.h"
#include "support/TestDatabase.h"
#include "support/TestDisplay.h"

class BrightnessObserverTest : public ObserverTest {
protected:
    static QByteArray message(int device, int lap, const char *isAutomatic = "false") {
        return R"({"method":"create","dataType":"BrightnessData","brightnessData":[{"userId":7,"deviceBrightness":)" +
               QByteArray::number(device) + R"(,"deviceAutoBrightness":)" + isAutomatic + R"(,"lapBrightness":)" +
               QByteArray::number(lap) + R"(,"lapAutoBrightness":false}]})";
    }

    TestDisplay display;
    TestDatabase file;
    DBCentralManager db{file.path};
    BrightnessDBManager table{db};
};

TEST_F(BrightnessObserverTest, ReportsEachNewPercent) {
    const BrightnessObserver observer(hub, main, constants, display, table);
    EXPECT_EQ(take(), QList<QByteArray>({message(50, 50)}));

    table.upsert({.userId = 7, .deviceBrightness = 80, .deviceAutoBrightness = true});
    for (const float level : {0.504f, 0.506f, 0.f, 0.004f, 1.f}) {
        display.level = level;
        display.changes.notify();
        settle();
    }
    EXPECT_EQ(take(), QList<QByteArray>({message(80, 51, "true"), message(80, 1, "true"), message(80, 100, "true")}));
}

TEST_F(BrightnessObserverTest, AnswersTheDevicesQuestion) {
    const BrightnessObserver observer(hub, main, constants, display, table);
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
