#pragma once

#include <QDBusConnection>

#include <optional>

// A program, window or control as the accessibility bus shows it. Every question waits for that program: never on the
// main thread. For this folder only.
struct AccessibleElement {
    QDBusConnection bus;
    QString program; // as the bus names it
    QString path;

    // The path of each program's topmost element.
    static inline const QString root = "/org/a11y/atspi/accessible/root";

    // A connection to the accessibility bus, under a name of its own.
    static QDBusConnection connectToBus(const QString &name);

    // The topmost element of every program that is on the bus.
    static QList<AccessibleElement> programs(const QDBusConnection &bus);

    qint64 processId() const;
    // Of an element: the process of the window that it is in. Some programs leave their pages to another one.
    qint64 windowProcessId() const;
    // Whether this program may crash when it is asked anything below, and does everything twice while it is asked for
    // events.
    bool suffersFromQuestions() const;
    QString name() const;
    // Whether its program is too busy to answer at all.
    bool isHanging() const;
    // Whether its program answers, but has no such window any more: or it is a paragraph or a cell of a list, which
    // some call active, too.
    bool isNoWindow() const;
    bool hasFocus() const;
    // Of a window: whether it is a dialog beside another window of its program, one that needs an answer (modal) or
    // none.
    bool isDialog(bool isModal) const;
    // Of a window: whether its program shows it only for the time of its start.
    bool isStartPicture() const;
    // Whether it only holds others: one of those has the focus when it says so itself.
    bool isContainer() const;
    // Whether it tells nothing of what is in it, as its program draws that itself.
    bool isDrawn() const;
    // Whether it is a text input, or part of one.
    bool takesText() const;
    bool isTable() const;
    bool isTerminal() const;
    // Whether it is one that says that nothing is selected in it. Those in pages never know.
    bool isBareTerminal() const;
    // Whether something is selected in its text that typing would replace.
    bool wouldReplace() const;
    // The keys that let go of that, and leave the caret at one of its ends.
    QList<quint16> keysToLeaveSelection() const;

    // A place in a text.
    struct Caret;
    // Where typing would write; none when that isn't told.
    std::optional<Caret> findCaret() const;
    // Whether a blank stands before that place which a page doesn't show, and may drop for what is typed behind it.
    bool mayLoseBlankAt(int offset) const;
    // Of a paragraph: what stands from one offset to another. None when it doesn't tell.
    std::optional<QString> textBetween(int begin, int end) const;
    bool isWithin(const AccessibleElement &other) const;

    // Of a program: its window that has the keyboard.
    std::optional<AccessibleElement> findActiveWindow() const;
    // Of a program: the element that has its focus, unless that lies too deep in a large window.
    std::optional<AccessibleElement> findFocused() const;
};

struct AccessibleElement::Caret {
    AccessibleElement paragraph;
    int offset; // the beginning of what is selected there, which typing would replace
};

// What programs tell on the accessibility bus: they send only the events that somebody has asked for.
class AccessibleEvents {
public:
    explicit AccessibleEvents(const QStringList &events) : events(events) {}

    // Asks the programs that are there now, and those to come. Call it again when one has come or gone.
    void request(const QDBusConnection &bus);

private:
    QStringList events;
    QStringList asked; // by their names on the bus; an empty one means all
};
