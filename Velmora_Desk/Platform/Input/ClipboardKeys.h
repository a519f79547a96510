#pragma once

class RunningApplications;
class TextFocus;
class X11Connection;

// How a program copies and pastes. In a terminal, Control with a letter belongs to what runs there: it may be stopped.
struct ClipboardKeys {
    // Some terminals hand on even their own keys for copying when nothing is selected. There nothing is pressed: what
    // is selected can be had without them. "Insert" stops nothing, but not every program copies with it.
    enum Copying { WithControl, WithInsert, OfSelection } copying = WithControl;
    enum Pasting { Usual, AlsoWithShift, FromSelection } pasting = Usual;

    friend bool operator==(const ClipboardKeys &, const ClipboardKeys &) = default;

    // Those of the program in front, where the caret is now. Waits for nobody.
    static ClipboardKeys inFront(const X11Connection &x11, const RunningApplications &running, const TextFocus &focus);
};
