#include "Platform/Input/InputEvents.h"

#include "Base/KeyCodes.h"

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
