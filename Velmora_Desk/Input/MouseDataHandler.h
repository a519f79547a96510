#pragma once

#include "Hub/DataCentralManager.h"
#include "Platform/Input/InputEvents.h"

#include <QPointF>

// Moves the pointer as the device says ("MouseData"), and holds mouse buttons and modifier keys down meanwhile.
//
//     MOVE:3.5,-2                  by so many points
//     DRAG_DOWN:LEFT+RIGHT:SHIFT   holds these until DRAG_UP or the next hold
//     LEFT_DOWN:CMD, LEFT_UP       the same for a single button
//
// Usable from any thread.
class MouseDataHandler : public QObject {
public:
    MouseDataHandler(DataCentralManager &hub, Clock &clock, InputEvents &input);
    ~MouseDataHandler() override { releaseAll(); }

    void handleCommand(const QString &action);

    // Lets go of everything that is held. Happens by itself when the device goes.
    void releaseAll();

private:
    void beginHold(const QString &spec);
    void release();
    bool isHolding() const { return !heldButtons.isEmpty() || !heldModifiers.isEmpty(); }
    void dragMove(QPointF delta);
    void smoothedMove(QPointF delta);

    Clock &clock;
    InputEvents &input;

    std::mutex dragLock;            // for all below
    QList<MouseButton> heldButtons; // in the order in which they were pressed, as the next
    QList<quint16> heldModifiers;
    QPointF remainder; // the fraction of a point that is still to be moved: the pointer moves by whole points
    std::optional<Clock::Duration> lastMoveTime;
    QList<QPointF> smoothingBuffer; // the last moves
};

// The key code of a modifier by its name on the device, such as "CMD"; its case doesn't matter.
std::optional<quint16> modifierNamed(const QString &name);
