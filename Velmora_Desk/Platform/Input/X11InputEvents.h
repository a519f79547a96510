#pragma once

#include "Platform/Input/X11Typist.h"

// The keyboard and the mouse through the display's test extension.
class X11InputEvents : public TypistsKeyboard<InputEvents> {
public:
    struct Typists {
        std::unique_ptr<X11Keys> keys;
        std::unique_ptr<X11Typist> person, task, dictation;
    };
    explicit X11InputEvents(Typists own);
    ~X11InputEvents() override;

    Keyboard &forOthers(TypedBy who) override { return others[size_t(who)]; }
    void postPlayKey(bool down) override;

    std::optional<QPoint> pointerPosition() const override;
    void movePointer(QPoint position) override;
    void postButton(MouseButton button, bool down) override;
    void postScroll(const ScrollEvent &event) override;
    QList<QRect> displays() const override { return x11.displays(); }

    void releaseAll() override;

protected:
    // Calls `turn` with `more` pressed besides the modifiers that are held.
    void turnWheel(Modifiers more, const std::function<void()> &turn);

private:
    const Typists own;
    const std::array<X11Typist *, 3> typists{own.person.get(), own.task.get(), own.dictation.get()};
    X11Keys &keys = *own.keys;
    const X11Connection &x11 = keys.x11;
    std::array<TypistsKeyboard<Keyboard>, 3> others{{{*own.person, Reach::otherPrograms},
                                                     {*own.task, Reach::otherPrograms},
                                                     {*own.dictation, Reach::otherPrograms}}};
    std::mutex mutex;
    QPoint scrolled; // pixels that are not a whole step of the wheel yet; with the mutex
};
