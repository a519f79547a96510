/*
 * Answers questions about the focus from plain fields that a test sets, and notes some of what it
 * was asked. `set` changes the process that takes text before it notifies, so listeners find the
 * new value.
 */
#pragma once

#include "Base/KeyCodes.h"
#include "Platform/Windows/TextFocus.h"

// Programs without a keyboard.
struct TestTextFocus : TextFocus {
    qint64 writing = 0; // the process whose focus takes text

    bool hasAnswered = true;
    QList<qint64> asked;

    void ask(qint64 processId) override { asked += processId; }
    std::optional<bool> isIn(qint64 processId) const override {
        // No value means that there is no answer yet, which is not the same as false.
        return hasAnswered ? std::optional(processId == writing) : std::nullopt;
    }

    std::optional<bool> isInTerminal(qint64) const override { return isTerminal; }
    std::optional<bool> isTerminal; // the element that has the focus
    bool isBareTerminal(qint64) const override { return isBare; }
    bool isBare = false;
    bool knows(qint64 processId) override { return telling.contains(processId); }
    QList<qint64> telling;

    bool isInDrawing(qint64) const override { return false; }
    bool isInTable(qint64) const override { return isTable; }
    QString cellIn(qint64) const override { return cell; }
    bool isTable = false;
    QString cell;

    QList<quint16> keysToLeaveSelection(qint64) override {
        ++selectionsSought;
        // The flag serves as the length: one Right when something is selected, otherwise an empty
        // list.
        return QList<quint16>(isSelected, KeyCodes::Right);
    }
    bool isSelected = false;
    int selectionsSought = 0;

    Place notePlace(qint64) override {
        if (!text)
            return {};
        // If the text was "Hi" and is "Hi you" when this is called, the new text is " you". If it
        // has shrunk to "H", `std::min` keeps the slice in range: it is empty, and `isAlone` is
        // true.
        return [this, before = text().size()] {
            return NewText{.text = text().sliced(std::min(before, text().size())),
                           .isAlone = before == 0 || text().size() < before,
                           .mayLoseBlank = losesBlanks};
        };
    }
    bool losesBlanks = false;
    std::function<QString()> text; // what a program tells of its text field, up to the caret

    void set(qint64 processId) {
        writing = processId;
        changes.notify();
    }
};
