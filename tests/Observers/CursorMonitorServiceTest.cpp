#include "Observers/CursorMonitorService.h"
#include "ObserverTest.h"
#include "support/TestPointerWatcher.h"

using CursorMonitorServiceTest = ObserverTest;

TEST_F(CursorMonitorServiceTest, TellsOfAMovingPointerOnceASecond) {
    TestPointerWatcher pointer;
    CursorMonitorService service(hub, clock, main, pointer);
    service.start();
    service.start();
    const struct {
        const char *what;
        int moves; // one every 50 milliseconds, from the beginning of the second
        int messages;
    } seconds[] = {{"rest", 0, 0}, {"one move", 1, 1}, {"rest again", 0, 0}, {"all the time", 20, 1}, {"still", 20, 1}};
    for (const auto &[what, moves, messages] : seconds) {
        for (int moment = 0; moment < 20; ++moment) {
            EXPECT_EQ(take().size(), 0) << what;
            if (moment < moves)
                pointer.move();
            clock.advance(50ms);
        }
        EXPECT_EQ(take(),
                  QList<QByteArray>(messages, R"({"method":"update","dataType":"IdelDialogState","status":true})"))
            << what;
    }
    pointer.move();
    service.stop();
    clock.advance(2s);
    EXPECT_EQ(take().size(), 0);
}
