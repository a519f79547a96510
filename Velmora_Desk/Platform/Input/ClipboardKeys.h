#pragma once

#include "Platform/Input/InputEvents.h"

class X11Keys;

// How a program copies and pastes. In a terminal, Control with a letter belongs to what runs there: it may be stopped.
struct ClipboardKeys {
    // Some terminals hand on even their own keys for copying when nothing is selected. There nothing is pressed: what
    // is selected can be had without them. "Insert" stops nothing, but not every program copies with it.
    enum Copying { WithControl, WithInsert, OfSelection } copying = WithControl;
    enum Pasting { Usual, AlsoWithShift, WithShiftAndInsert, FromSelection } pasting = Usual;

    // What is pressed there for Control with this letter.
    std::pair<quint16, Modifiers> keyFor(quint16 letter) const;

    // Those of the program in front, where the caret is now. Waits for nobody.
    static ClipboardKeys inFront(const X11Keys &keys, const RunningApplications &running, const TextFocus &focus);
};
