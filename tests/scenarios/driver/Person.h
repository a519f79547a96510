#pragma once

#include "scenarios/driver/Control.h"

#include <gtest/gtest.h>

#include <QRect>

class ScreenReader;
class X11Connection;

// Waits for something that a program on a busy machine will do, while the test's own servers go on answering.
bool eventually(const std::function<bool()> &condition);

// Somebody in front of the program's window, with the desktop's real pointer and keyboard. Every step waits until its
// control is there, is enabled and stands still; a step that can't be taken fails the test and tells what is shown.
class Person {
public:
    Person();
    ~Person();

    // Each waits until that is the case.
    [[nodiscard]] testing::AssertionResult sees(const Control &control);
    [[nodiscard]] testing::AssertionResult seesNo(const Control &control);
    [[nodiscard]] testing::AssertionResult reads(const Control &field, const QString &text);
    // Its place on the display.
    QRect areaOf(const Control &control);

    void hover(const Control &control);
    void click(const Control &control);
    void doubleClick(const Control &control);
    // Downwards, or upwards when negative. What is scrolled out of its list can't be clicked.
    void scroll(const Control &over, int notches);
    // The target may appear only with the drag. `time` is spent on the way there.
    void drag(const Control &from, const Control &to, std::chrono::milliseconds time = std::chrono::milliseconds(200));

    // Clicks at a place of the display, whatever is there.
    void clickAt(QPoint place);
    // Does `atEnd` before the button is let go.
    void dragAt(
        QPoint from, QPoint to, const std::function<void()> &atEnd = [] {});

    // Types into whatever has the keyboard.
    void type(const QString &text);
    // Types into a field, in place of what it holds.
    void type(const Control &field, const QString &text);
    // Keys and chords by their X names, one after the other: "Tab Tab Return", "ctrl+shift+k".
    void press(const QString &keys);

    void closeWindow();
    // As somebody does who plugs in another screen.
    void resizeDisplay(QSize size);
    // Makes two monitors of it, the left one of this width.
    void splitDisplay(int width);
    // The window, with what the desktop has put around it.
    QRect windowFrame() const;
    // Of the whole display, as a PNG.
    void screenshot(const QString &file);

    // The longest time, in milliseconds, for which the program's main thread didn't answer while this was done.
    double longestPauseDuring(const std::function<void()> &work);

private:
    const ScreenReader &reader();
    testing::AssertionResult failure(const Control &control, const char *what);
    bool bringToFront();
    bool moveTo(const Control &control);
    void move(QPoint place);
    void glide(QPoint end, qint64 steps);
    void button(int number, std::initializer_list<bool> downs);
    void letProgramFollow();

    std::unique_ptr<ScreenReader> screenReader;
    const std::unique_ptr<X11Connection> x11;
    QPoint pointer;
};
