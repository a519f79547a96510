/*
 * Turns pointer moves into at most one message a second, by waiting for a move, reporting at the
 * next full second since the start and only then waiting again.
 */
#include "Observers/CursorMonitorService.h"

#include "Models/DeviceState.h"

CursorMonitorService::CursorMonitorService(DataCentralManager &hub, Clock &clock, Queue &main, PointerWatcher &pointer)
    : hub(hub), clock(clock), main(main), pointer(pointer) {}

void CursorMonitorService::start() {
    if (moves.isActive())
        return;
    startTime = clock.elapsed();
    moves = pointer.moves.add(main, [this] { reportAtTheFullSecond(); });
    pointer.awaitMove();
}

void CursorMonitorService::stop() {
    moves.cancel();
    report.cancel();
}

void CursorMonitorService::reportAtTheFullSecond() {
    // Started at 10.0 s, a move at 12.3 s is 300 ms into its second, so the report follows 700 ms
    // later, at 13.0 s.
    const Clock::Duration intoTheSecond = (clock.elapsed() - startTime) % 1s;
    report = clock.after(1s - intoTheSecond, main, [this] {
        hub.send(IdleDialogStateRequest{.method = "update", .dataType = "IdelDialogState", .status = true});
        pointer.awaitMove();
    });
}
