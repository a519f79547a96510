/*
 * Turns relative pointer steps into positions within the desktop, and key codes into the modifiers
 * they stand for.
 */
#include "Platform/Input/InputEvents.h"

#include "Base/KeyCodes.h"

void InputEvents::movePointerBy(QPoint step) {
    if (const auto position = positionAfter(step))
        movePointer(*position);
}

std::optional<QPoint> InputEvents::positionAfter(QPoint step) const {
    const auto from = pointerPosition();
    if (!from)
        return {};
    // This becomes the rectangle around all displays, so a gap between displays of unequal size
    // still counts as inside. The clamping needs at least one display.
    QRect desktop;
    for (const QRect &display : displays())
        desktop |= display;
    const QPoint to = *from + step;
    // `right()` and `bottom()` are the last pixels inside: with a width of 1920 from 0, x stops at
    // 1919.
    return QPoint(std::clamp(to.x(), desktop.left(), desktop.right()),
                  std::clamp(to.y(), desktop.top(), desktop.bottom()));
}

Modifiers modifierOf(quint16 keyCode) {
    switch (keyCode) {
    case KeyCodes::Shift:
    case KeyCodes::RightShift:
        return Modifier::Shift;
    case KeyCodes::Control:
    case KeyCodes::RightControl:
        return Modifier::Control;
    case KeyCodes::Option:
    case KeyCodes::RightOption:
        return Modifier::Option;
    case KeyCodes::Command:
    case KeyCodes::RightCommand:
        return Modifier::Command;
    default:
        return {};
    }
}
