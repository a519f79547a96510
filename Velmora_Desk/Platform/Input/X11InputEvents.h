#pragma once

#include "Platform/Input/X11Typist.h"

// The keyboard and the mouse through the display's test extension.
class X11InputEvents : public InputEvents {
public:
    struct Typists {
        std::unique_ptr<X11Keys> keys;
        std::array<std::unique_ptr<X11Typist>, 4> all; // by `TypedBy`
    };
    explicit X11InputEvents(Typists typists);
    ~X11InputEvents() override;

    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) override {
        person.postKey(keyCode, down, modifiers);
    }
    void pressModifiers() override { person.pressModifiers(); }
    void typeText(const QString &text) override { person.typeText(text); }
    void paste(const QString &text) override { person.paste(text); }
    bool hasFetchedText() const override { return person.hasFetchedText(); }
    void awaitRest() override { person.awaitRest(); }
    void afterKeys(Queue::Job job) override { person.afterKeys(std::move(job)); }
    void askInFront(Queue::Job question) override { person.askInFront(std::move(question)); }
    void leaveSelection(std::function<bool()> isThere) override { person.leaveSelection(std::move(isThere)); }
    bool isSomebodyPressing() override { return person.isSomebodyPressing(); }
    quint32 frontWindow() const override { return person.frontWindow(); }
    std::shared_ptr<Draft> beginDraft() override { return person.beginDraft(); }

    Keyboard &forOthers(TypedBy who) override { return *typists.all[size_t(who)]; }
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
    const Typists typists;
    X11Typist &person = *typists.all[size_t(TypedBy::Person)];
    X11Keys &keys = *typists.keys;
    const X11Connection &x11 = keys.x11;
    std::mutex mutex;
    QPoint scrolled; // pixels that are not a whole step of the wheel yet; with the mutex
};
