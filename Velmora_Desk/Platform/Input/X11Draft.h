#pragma once

#include "Platform/Input/X11InputEvents.h"

// Looks at what the display tells of keys, buttons and the focus just before each key, and asks for it only while this
// exists.
class X11InputEvents::X11Draft : public Draft, public std::enable_shared_from_this<X11Draft> {
public:
    X11Draft(X11InputEvents &input, Reach reach);

    bool isUntouched() override;
    void type(const QString &text) override;
    void paste(const QString &text) override;
    bool isLate() const override { return isTooLate; }

    std::atomic<bool> isTooLate = false;

private:
    void write(void (X11InputEvents::*how)(const QString &, Aim), const QString &text);

    X11InputEvents &input;
    const Reach reach;
    const X11Connection x11;

    // With the mutex of `input`.
    int events = 0; // that the display has told of, our own among them
    int before = 0;
    bool isTouched = false;
};
