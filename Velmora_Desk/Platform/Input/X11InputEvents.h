/*
 * Puts the typists behind the keyboard interfaces and adds the mouse. `TypistsKeyboard` owns
 * nothing and hands each call to its typist, while `X11InputEvents` owns the typists and the keys
 * they share. It is itself the keyboard of the person's typist, and offers one more for each
 * typist through `forOthers`.
 */
#pragma once

#include "Platform/Input/X11Typist.h"

// A keyboard that a typist serves. It leaves to `Interface` what else that has.
template <class Interface>
class TypistsKeyboard : public Interface {
public:
    // `isForOthers` goes along only with single keys and modifiers; the rest is the same for both
    // kinds. The typist must outlive this.
    TypistsKeyboard(X11Typist &typist, bool isForOthers) : typist(typist), isForOthers(isForOthers) {}

    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) override {
        typist.postKey(keyCode, down, modifiers, isForOthers);
    }
    void pressModifiers() override { typist.pressModifiers(isForOthers); }
    void typeText(const QString &text) override { typist.typeText(text); }
    void paste(const QString &text) override { typist.paste(text); }
    void keepCopied() override { typist.keepCopied(); }
    void giveCopiedBack() override { typist.giveCopiedBack(); }
    bool hasFetchedText() const override { return typist.hasFetchedText(); }
    void awaitRest() override { typist.awaitRest(); }
    void afterKeys(Queue::Job job) override { typist.afterKeys(std::move(job)); }
    void askInFront(Queue::Job question) override { typist.askInFront(std::move(question)); }
    void leaveSelection(std::function<QList<quint16>()> keys) override { typist.leaveSelection(std::move(keys)); }
    bool isSomebodyPressing() override { return typist.isSomebodyPressing(); }
    quint64 frontWindow() const override { return typist.frontWindow(); }
    bool hasWindow(quint64 window) const override { return typist.hasWindow(window); }
    std::shared_ptr<Keyboard::Draft> beginDraft() override { return typist.beginDraft(); }

protected:
    X11Typist &typist;

private:
    const bool isForOthers;
};

// The keyboard and the mouse through the display's test extension.
class X11InputEvents : public TypistsKeyboard<InputEvents> {
public:
    // Members are destroyed in reverse order, so the typists go before the keys that they were
    // given.
    struct Typists {
        std::unique_ptr<X11Keys> keys;
        std::array<std::unique_ptr<X11Typist>, 3> all; // by `TypedBy`
    };
    explicit X11InputEvents(Typists typists);
    ~X11InputEvents() override;

    // Even for `Person` this isn't the same as the object itself: the typist is, but its keys are
    // marked as being for others.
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
    // The members below refer to what this owns, and `x11` to `keys`, so their order matters.
    const Typists typists;
    std::array<TypistsKeyboard<Keyboard>, 3> others{
        {{*typists.all[0], true}, {*typists.all[1], true}, {*typists.all[2], true}}};
    X11Keys &keys = *typists.keys;
    const X11Connection &x11 = keys.x11;
    // Where both are needed, this one is locked before that of the keys, as when `postScroll`
    // calls `turnWheel`.
    std::mutex mutex;
    QPoint scrolled; // pixels that are not a whole step of the wheel yet; with the mutex
};
