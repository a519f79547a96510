/*
 * Records keys, buttons, moves and scrolling as words instead of sending them, and plays a text
 * field that typed and pasted text changes. note() collects the words for take() under the mutex.
 * A draft from beginDraft() remembers the count of touches, the window and the time at its start.
 * touch() and goToWindow() act as a person who interferes, after which that draft writes nothing
 * more. It refers back to this object, which must outlive it.
 */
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
    std::atomic<quint32> window = 1, closed = 0;
    bool isHeld = false;          // a button or modifier, by others
    int unfetched = 0;            // so many of the next texts that are pasted nobody fetches
    Queue::Job unpressed = [] {}; // what earlier keys will do that still wait

    // What stands before the caret in the text field in front, and what that does by itself with all that is typed.
    QString field;
    std::function<void(QString &)> correct = [](QString &) {};

    // Others press something.
    void touch() {
        // The time is set before the count, so whoever sees the new count finds the time of that
        // touch, too.
        lastTouch = now();
        ++touches;
    }
    void goToWindow(quint32 other) {
        window = other;
        touch();
    }
    std::function<Clock::Duration()> now = [] { return Clock::Duration(0); };

    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) override {
        // No modifiers and an empty set of them differ: key 8 gives "+8" for the one and "+8:" for
        // the other.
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
        // With `unfetched` at 2, three pastes bring it to 1, 0 and -1, so hasFetchedText() is true
        // only after the third.
        --unfetched;
    }
    bool hasFetchedText() const override { return unfetched < 0; }
    void awaitRest() override { note("rest"); }
    void afterKeys(Queue::Job job) override {
        // The waiting job is taken out, so it runs once. Both jobs run without the lock: note()
        // takes the same mutex, and a job that presses keys would deadlock.
        std::unique_lock lock(mutex);
        const Queue::Job before = std::exchange(unpressed, [] {});
        lock.unlock();
        before();
        job();
    }
    void askInFront(Queue::Job question) override { afterKeys(question); }
    // Calls `keys` for what it does; the key codes it returns are dropped and not noted.
    void leaveSelection(std::function<QList<quint16>()> keys) override { keys(); }
    bool isSomebodyPressing() override { return isHeld; }
    std::shared_ptr<Draft> beginDraft() override { return std::make_shared<TestDraft>(*this); }
    bool tellsOfKeys = true;
    quint64 frontWindow() const override { return window; }
    bool hasWindow(quint64 number) const override { return number != closed; }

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
        // The enum values are indexes into these lists, so the order must stay that of the enums.
        // The first of each adds no word.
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
        std::optional<bool> isPressed() override {
            return input.tellsOfKeys ? std::optional(isTouched()) : std::nullopt;
        }
        // Begun at 100 ms, touched at 250 and asked at 400, it has rested for 150 ms; without the
        // touch, for 300.
        Clock::Duration restTime() override { return input.now() - std::max(begin, input.lastTouch.load()); }
        void type(const QString &text) override { write(&TestInputEvents::typeText, text); }
        void paste(const QString &text) override { write(&TestInputEvents::paste, text); }
        bool isLate() const override { return isTooLate; }

        // Checks before each text whether somebody has interfered, and drops the text if so.
        // isLate() gives the result of the latest check, and false before the first.
        void write(void (TestInputEvents::*how)(const QString &), const QString &text) {
            isTooLate = isTouched() || input.window != window;
            if (!isTooLate)
                (input.*how)(text);
        }
        bool isTouched() const { return input.touches != touches; }
        TestInputEvents &input;
        const int touches = input.touches;
        const quint32 window = input.window;
        const Clock::Duration begin = input.now();
        bool isTooLate = false;
    };

    static QString namesOf(Modifiers modifiers) {
        QStringList names;
        // The words come in this order, however the set was put together: Command with Shift gives
        // "shift+cmd".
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
            // A backspace removes a whole character, which may be several UTF-16 units. An empty
            // field stays empty, since value() gives an empty string for an index out of range.
            if (character == "\b")
                field.chop(charactersOf(field).value(charactersOf(field).size() - 1).size());
            else
                field += character;
            // Runs after every single character, so the next one, or a backspace, meets the
            // corrected field.
            correct(field);
        }
    }

    void note(const QString &event) {
        const std::lock_guard lock(mutex);
        done += event;
    }

    std::atomic<int> touches = 0;
    std::atomic<Clock::Duration> lastTouch = Clock::Duration(0);
    std::mutex mutex;
    QStringList done;
};
