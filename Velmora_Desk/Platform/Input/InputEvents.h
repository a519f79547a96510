#pragma once

#include "Base/Listeners.h"

#include <QFlags>
#include <QList>
#include <QRect>

class DesktopActions;
class RemoteDesktop;
class RunningApplications;
class TextFocus;

enum class Modifier : quint32 {
    Shift = 0x20000,
    Control = 0x40000,
    Option = 0x80000,
    Command = 0x100000,
    Fn = 0x800000,
};
Q_DECLARE_FLAGS(Modifiers, Modifier)
Q_DECLARE_OPERATORS_FOR_FLAGS(Modifiers)

// The modifier that a key is; none for every other key.
Modifiers modifierOf(quint16 keyCode);

enum class MouseButton { Left, Right, Middle };

enum class ScrollGesturePhase { none, began, changed, ended };
enum class ScrollMomentumPhase { none, begin, continues, end };

struct ScrollEvent {
    enum Unit { Pixels, Lines };

    Unit unit = Pixels;
    int vertical = 0;   // up is positive
    int horizontal = 0; // left is positive
    ScrollGesturePhase phase = ScrollGesturePhase::none;
    ScrollMomentumPhase momentum = ScrollMomentumPhase::none;
    Modifiers modifiers; // pressed for this event alone, besides those that are held
    qint64 tag = 0;      // by which our own `WheelFilter` recognises the events that we have sent
};

// The keyboard, in the person's place. Keys are given by their macOS virtual key codes. Usable from any thread, and
// nothing here waits for another program.
// Keys and texts arrive in the order in which they were given. What waits for one window is dropped when the person
// goes to another.
class Keyboard {
public:
    virtual ~Keyboard() = default;

    // A text that is written by and by into the program in front, until anybody else presses something that may move
    // the caret: a key or a button, also through this program. The wheel doesn't count. Nothing is written while
    // another window has the keyboard.
    class Draft {
    public:
        virtual ~Draft() = default;
        // Whether anybody has pressed something since this began. None where the desktop doesn't tell that from moving
        // the pointer: then this only pastes.
        virtual std::optional<bool> isPressed() = 0;
        // For how long nobody has, by the looks so far.
        virtual Clock::Duration restTime() = 0;
        // A "\b" erases the last character.
        virtual void type(const QString &text) = 0;
        virtual void paste(const QString &text) = 0;
        // Once the keys are through: whether the last text was not written.
        virtual bool isLate() const = 0;
    };

    // A key goes down or up with exactly these modifiers; if none are given, with those that are held.
    // A modifier's own key is held from its "down" to its "up", and pressed as soon as something follows that it
    // changes.
    virtual void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers = {}) = 0;
    // Presses the held modifiers now, also without a key: for a shortcut that is only a modifier, or for the real
    // mouse.
    virtual void pressModifiers() = 0;
    // Types these very characters, whatever the keyboard's layout.
    virtual void typeText(const QString &text) = 0;
    // Puts a text on the clipboard, where it stays, and has the program in front paste it. The next key is pressed when
    // that program has fetched the text.
    virtual void paste(const QString &text) = 0;
    // The next "Paste" of this keyboard means what is copied now, whatever texts it pastes until then.
    virtual void keepCopied() = 0;
    // Puts that back on the clipboard, unless the program in front has still to fetch the last text from there.
    virtual void giveCopiedBack() = 0;
    // Once the keys are through: whether the last text has arrived by now, or may have. Never paste it again then.
    virtual bool hasFetchedText() const = 0;
    // The next key waits until the program in front is at rest: one that starts shows its window before it takes keys.
    virtual void awaitRest() = 0;
    // Runs `job` on the main thread when the keys and texts given so far are through; never when the program ends
    // first. Where something types by itself, the program in front has also done what they ask by then, and a window
    // that they open has the keyboard.
    virtual void afterKeys(Queue::Job job) = 0;
    // Runs `question`, which may wait for the program in front, when that has done what all keys so far ask of it, the
    // person's among them.
    virtual void askInFront(Queue::Job question) = 0;
    // Lets go of what is selected there, so that the next text replaces nothing. `keys` tells by which; it may wait
    // like a question.
    virtual void leaveSelection(std::function<QList<quint16>()> keys) = 0;
    // Whether somebody else holds a button or a key down, such as to select or to erase something; false where the
    // desktop doesn't tell.
    virtual bool isSomebodyPressing() = 0;
    // A number for the window that has the keyboard, to tell it from others.
    virtual quint64 frontWindow() const = 0;
    // Whether the one with that number is still open, and none of ours.
    virtual bool hasWindow(quint64 window) const = 0;
    virtual std::shared_ptr<Draft> beginDraft() = 0;
};

// Who has keys pressed: the person, on the device's keyboard or by shortcuts that they tap there, and what types by
// itself. Nobody's keys wait behind another's.
enum class TypedBy { Person, Task, Dictation };

// The keyboard and the mouse. Positions are in pixels of the whole desktop. The pointer does not wait behind a text.
class InputEvents : public Keyboard {
public:
    // The real ones. `actions` carries out shortcuts that mean the desktop itself, such as locking the screen; `worker`
    // is where it may wait.
    // In a Wayland session they go through `remote`.
    static std::unique_ptr<InputEvents> create(DesktopActions &actions, const RunningApplications &running,
                                               const TextFocus &focus, Clock &clock, Queue &main, Queue &worker,
                                               RemoteDesktop *remote = nullptr);

    // The keyboard for what types by itself: tasks, dictation, and shortcuts that the person taps on the device. Other
    // programs get its keys, this one never: while a window of ours has the keyboard they are refused, and `refusals`
    // tells.
    // Modifiers that the person holds change nothing: it waits for a moment until they are up, and then lets go of
    // them.
    virtual Keyboard &forOthers(TypedBy who) = 0;
    Listeners refusals;

    virtual void postPlayKey(bool down) = 0;

    // Where the pointer is, as far as that can be told.
    virtual std::optional<QPoint> pointerPosition() const = 0;
    virtual void movePointer(QPoint position) = 0;
    // Moves the pointer from where it is. The edges of the desktop stop it.
    virtual void movePointerBy(QPoint step);
    virtual void postButton(MouseButton button, bool down) = 0;
    virtual void postScroll(const ScrollEvent &event) = 0;
    // The displays in use, the main one first; an ordinary one when that can't be told.
    virtual QList<QRect> displays() const = 0;

    // For the program's end: gives waiting keys a moment to get through, releases everything that is held, and presses
    // nothing from then on.
    virtual void releaseAll() = 0;

protected:
    // Where a step would lead the pointer.
    std::optional<QPoint> positionAfter(QPoint step) const;
};
