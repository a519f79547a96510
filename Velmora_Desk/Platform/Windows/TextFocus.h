#pragma once

#include "Base/Listeners.h"

#include <optional>

// Where a person would write if they typed. Usable from any thread. Reading never waits.
class TextFocus {
public:
    // The real one. Call it on the main thread.
    static std::unique_ptr<TextFocus> create(Clock &clock, Queue &main);

    virtual ~TextFocus() = default;

    // Asks a program where its focus is, which not all tell by themselves. Call it on the main thread, when the
    // program has come to the front or was clicked.
    virtual void ask(qint64 processId) = 0;

    // Whether the element that has the focus in a program takes text. False for programs that don't tell; none for the
    // moment that another program than before is given to answer.
    virtual std::optional<bool> isIn(qint64 processId) const = 0;
    // Whether that element is a terminal, also as a part of a larger program. None when it takes no text or isn't told.
    virtual std::optional<bool> isInTerminal(qint64 processId) const = 0;
    // Whether a program has its focus in something that it draws itself. That may be a text, but nobody tells.
    virtual bool isInDrawing(qint64 processId) const = 0;
    // Whether a cell of a table has a program's focus as a whole: what is written there takes the place of its content.
    virtual bool isInTable(qint64 processId) const = 0;
    // The cell of a table to which somebody has gone last in the program that has the focus there. It tells cells
    // apart.
    virtual QString cellIn(qint64 processId) const = 0;

    // All below waits for the program: never on the main thread.

    // Whether a program tells where its focus is.
    virtual bool knows(qint64 processId) = 0;

    // The keys that let go of what is selected in the text field that has a program's focus. None where nothing is, as
    // far as that can be told.
    virtual QList<quint16> keysToLeaveSelection(qint64 processId) = 0;

    // Whether a terminal has a program's focus and says that nothing is selected there. Terminals go on handing out
    // what was selected before, also in their other windows.
    virtual bool isBareTerminal(qint64 processId) const = 0;

    // What has been written up to the caret since its place was noted, and what the program has made of it.
    struct NewText {
        QString text;
        bool isAlone = false;      // there was nothing before it, or that has gone
        bool mayLoseBlank = false; // right before the caret, once something is typed there
    };
    // Reads that; none when the program doesn't tell any more.
    using Place = std::function<std::optional<NewText>()>;
    // Notes where the next text will be written in that field. Null for a program that doesn't tell.
    virtual Place notePlace(qint64 processId) = 0;

    // Hear of it when the focus has moved.
    Listeners changes;
};
