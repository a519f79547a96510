#pragma once

#include "Platform/Input/X11Typist.h"

// The keyboard and the mouse through the display's test extension.
class X11InputEvents : public TypistsKeyboard<InputEvents> {
public:
    explicit X11InputEvents(std::unique_ptr<X11Typist> own)
        : TypistsKeyboard(*own, Reach::allWindows), own(std::move(own)) {
        typist.refused = [this] { refusals.notify(); };
    }
    ~X11InputEvents() override { typist.end(); }

    Keyboard &forOthers() override { return others; }
    void postPlayKey(bool down) override { typist.postPlayKey(down); }

    std::optional<QPoint> pointerPosition() const override;
    void movePointer(QPoint position) override;
    void postButton(MouseButton button, bool down) override;
    void postScroll(const ScrollEvent &event) override;
    QList<QRect> displays() const override { return x11.displays(); }

    void releaseAll() override { typist.releaseAll(); }

private:
    const std::unique_ptr<X11Typist> own;
    const X11Connection &x11 = typist.x11;
    TypistsKeyboard<Keyboard> others{typist, Reach::otherPrograms};
    std::mutex mutex;
    QPoint scrolled; // pixels that are not a whole step of the wheel yet; with the mutex
};
