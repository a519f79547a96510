#include "Input/DrawPadHandler.h"
#include "InputTest.h"

#include <latch>

class DrawPadHandlerTest : public InputTest {
protected:
    QString after(const QByteArray &action, const QByteArray &points, const QByteArray &aspect = "1") {
        receive(R"({"dataType":"DrawPadData","action":")" + action + R"(","aspect":)" + aspect + R"(,"points":)" +
                points + "}");
        return input.take();
    }

    DrawPadHandler drawPad{hub, clock, input};
};

TEST_F(DrawPadHandlerTest, DrawsAStrokeFromWhereThePointerIs) {
    EXPECT_EQ(after("DOWN", "[[0.5,0.5],[0.6,0.5]]"), "move 100,100 +left move 154,100");
    EXPECT_EQ(after("MOVE", R"([[0.5,0.6],["x",1],[1],3,[0.5,0.7,9]])"), "move 100,154 move 100,208");
    EXPECT_EQ(after("UP", "[[0.5,0.8]]"), "move 100,262 move 100,262 -left");
    EXPECT_EQ(after("MOVE", "[[0.5,0.6]]"), "") << "a stroke whose beginning was lost";
}

TEST_F(DrawPadHandlerTest, KeepsStrokesInPlaceUntilThePointerIsMoved) {
    after("DOWN", "[[0,0]]");
    after("UP", "[[0.1,0]]");
    EXPECT_EQ(after("DOWN", "[[0.2,0]]"), "move 208,100 +left");
    after("UP", "[]");
    input.position = QPoint(300, 300);
    EXPECT_EQ(after("DOWN", "[[0.2,0]]"), "move 300,300 +left");
}

TEST_F(DrawPadHandlerTest, KeepsThePadsShapeWithinOneDisplay) {
    input.screens = {QRect(0, 0, 1920, 1080), QRect(1920, 0, 1000, 1000)};
    after("DOWN", "[[0,0]]", "2");
    EXPECT_EQ(after("MOVE", "[[1,1],[5,5],[-5,1e9]]"), "move 1060,580 move 1919,1079");
    after("UP", "[]");
    input.position = QPoint(2000, 10);
    after("DOWN", "[[0,0]]", "1");
    EXPECT_EQ(after("MOVE", "[[1,1],[-1,1]]"), "move 2500,510 move 1920,510");
}

TEST_F(DrawPadHandlerTest, NeverLeavesTheButtonDown) {
    after("DOWN", "[[0,0]]");
    clock.advance(2s);
    after("MOVE", "[]");
    clock.advance(2999ms);
    EXPECT_EQ(input.take(), "");
    clock.advance(1ms);
    EXPECT_EQ(input.take(), "move 100,100 -left") << "cut off";

    after("DOWN", "[[0,0]]");
    EXPECT_EQ(after("DOWN", "[[0.1,0]]"), "move 100,100 -left move 154,100 +left") << "the end of a stroke was lost";

    hub.setReceiverActive(ReceiverType::usb, true);
    disconnect();
    EXPECT_EQ(input.take(), "move 154,100 -left");
    clock.advance(10s);
    EXPECT_EQ(input.take(), "");
}

// A pointer that follows late, as while a window manager holds it.
struct SlowPointer : TestInputEvents {
    void movePointer(QPoint to) override {
        if (to.x() > 100) {
            isHeld = true;
            mayMove.wait();
        }
        TestInputEvents::movePointer(to);
    }
    std::atomic<bool> isHeld = false;
    std::latch mayMove{1};
};

TEST_F(DrawPadHandlerTest, DropsWhatWaitsWhenTheDeviceGoesAndHoldsUpNobody) {
    SlowPointer slow;
    DrawPadHandler other(hub, clock, slow);
    for (const char *stroke :
         {R"("DOWN","points":[[0,0]])", R"("MOVE","points":[[0.1,0]])", R"("MOVE","points":[[0.2,0]])"})
        hub.processReceivedMessage(QByteArray(R"({"dataType":"DrawPadData","aspect":1,"action":)") + stroke + '}');
    EXPECT_TRUE(waitUntil([&] { return slow.isHeld.load(); }));
    bool isGone = false;
    QObject::connect(&hub, &DataCentralManager::receiverRemoved, [&] { isGone = true; });
    hub.setReceiverActive(ReceiverType::usb, false);
    EXPECT_TRUE(waitUntil([&] { return isGone; }));
    slow.mayMove.count_down();
    settle();
    EXPECT_EQ(slow.take(), "move 100,100 +left move 154,100 move 154,100 -left");
}
