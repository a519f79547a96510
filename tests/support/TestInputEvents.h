#pragma once

#include "Base/KeyCodes.h"
#include "Base/Text.h"
#include "Platform/Input/InputEvents.h"

#include <QStringList>

#include <mutex>

// A keyboard and a mouse that write down what is done with them.
class TestInputEvents : public InputEvents {
public:
    // Since the last call, as "+55 +8 -8 -55", "+8:cmd" for a key with modifiers of its own, "+left -left", "move
    // 10,20", "pixels 3,0 began", "type hello", "paste hello".
    QString take() {
        const std::lock_guard lock(mutex);
        return std::exchange(done, {}).join(' ');
    }

    std::optional<QPoint> position = QPoint(100, 100);
    QList<QRect> screens = {QRect(0, 0, 1920, 1080)};
    quint32 window = 1, closed = 0;
    std::atomic<int> touched = 0;  // by others
    std::atomic<int> arrivals = 0; // of windows that come by themselves
    bool isHeld = false;           // a button or modifier, by others
    int unfetched = 0;             // so many of the next texts that are pasted nobody fetches
    Queue::Job unpressed = [] {};  // what earlier keys will do that still wait

    // What stands in the text field in front, and what that does by itself with all that is typed.
    QString field, behind; // before the caret, and behind it
    std::function<void(QString &)> correct = [](QString &) {};

    void goToWindow(quint32 other) {
        window = other;
        ++touched;
    }
    void showWindow(quint32 other) {
        window = other;
        ++arrivals;
    }
    void moveCaret(int fromEnd) {
        const QString all = std::exchange(field, QString()) + behind;
        field = all.chopped(fromEnd);
        behind = all.last(fromEnd);
    }

    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) override {
        note((down ? "+" : "-") + QString::number(keyCode) + (modifiers ? ":" + namesOf(*modifiers) : QString()));
    }
    void pressModifiers() override { note("modifiers"); }
    Keyboard &forOthers(TypedBy) override { return *this; }
    void postPlayKey(bool down) override { note(down ? "+play" : "-play"); }
    void typeText(const QString &text) override {
        note("type " + text);
        enter(text);
    }
    void keepCopied() override { note("keep"); }
    void giveCopiedBack() override { note("give back"); }
    void paste(const QString &text) override {
        note("paste " + text);
        enter(text);
        --unfetched;
    }
    bool hasFetchedText() const override { return unfetched < 0; }
    void awaitRest() override { note("rest"); }
    void afterKeys(Queue::Job job) override {
        std::unique_lock lock(mutex);
        const Queue::Job before = std::exchange(unpressed, [] {});
        lock.unlock();
        before();
        job();
    }
    void askInFront(Queue::Job question) override { afterKeys(question); }
    void leaveSelection(std::function<bool()> isThere) override { isThere(); }
    bool isSomebodyPressing() override { return isHeld; }
    std::shared_ptr<Draft> beginDraft() override { return std::make_shared<TestDraft>(*this); }
    quint32 frontWindow() const override { return window; }
    bool hasWindow(quint32 number) const override { return number != closed; }

    std::optional<QPoint> pointerPosition() const override { return position; }
    void movePointer(QPoint to) override {
        position = to;
        note(QString("move %1,%2").arg(to.x()).arg(to.y()));
    }
    void postButton(MouseButton button, bool down) override {
        static const QStringList names = {"left", "right", "middle"};
        note((down ? "+" : "-") + names[int(button)]);
    }
    void postScroll(const ScrollEvent &event) override {
        static const QStringList phases = {"", " began", " changed", " ended"},
                                 momenta = {"", " begin", " continue", " end"};
        note(QString(event.unit == ScrollEvent::Pixels ? "pixels %1,%2" : "lines %1,%2")
                 .arg(event.vertical)
                 .arg(event.horizontal) +
             phases[int(event.phase)] + momenta[int(event.momentum)] +
             (event.modifiers ? ":" + namesOf(event.modifiers) : QString()));
    }
    QList<QRect> displays() const override { return screens; }

    void releaseAll() override { note("release all"); }

private:
    struct TestDraft : Draft {
        explicit TestDraft(TestInputEvents &input) : input(input) {}
        bool isUntouched() override { return !*isPressed() && input.arrivals == arrivals; }
        std::optional<bool> isPressed() override { return input.touched != touched; }
        void type(const QString &text) override { input.typeText(text); }
        void paste(const QString &text) override { input.paste(text); }
        bool isLate() const override { return false; }
        TestInputEvents &input;
        const int touched = input.touched, arrivals = input.arrivals;
    };

    static QString namesOf(Modifiers modifiers) {
        QStringList names;
        for (const auto &[modifier, name] :
             {std::pair(Modifier::Shift, "shift"), std::pair(Modifier::Control, "ctrl"),
              std::pair(Modifier::Option, "alt"), std::pair(Modifier::Command, "cmd"), std::pair(Modifier::Fn, "fn")}) {
            if (modifiers.testFlag(modifier))
                names += name;
        }
        return names.join('+');
    }

    void enter(const QString &text) {
        for (const QString &character : charactersOf(text)) {
            if (character == "\b")
                field.chop(charactersOf(field).value(charactersOf(field).size() - 1).size());
            else
                field += character;
            correct(field);
        }
    }

    void note(const QString &event) {
        const std::lock_guard lock(mutex);
        done += event;
    }

    std::mutex mutex;
    QStringList done;
};
