#pragma once

#include "support/TestClock.h"

#include <QElapsedTimer>
#include <QKeyEvent>
#include <QKeySequence>
#include <QRasterWindow>

// A window in front of all others that writes down what reaches it. It fills the screen, so that positions in it are
// those of the desktop. For tests that run in a desktop.
class RecordingWindow : public QRasterWindow {
public:
    RecordingWindow() {
        showFullScreen();
        lastEvent.start();
        waitUntil([this] {
            if (lastEvent.hasExpired(20)) { // the window manager ignores it until it knows the window
                requestActivate();
                lastEvent.start();
            }
            return isActive();
        });
        take();
    }

    // The window manager gives the keyboard to whatever is left; the next window must not get into that.
    ~RecordingWindow() override {
        hide();
        waitUntilQuiet();
    }

    // What came in since the last call, as "+Control +C -C -Control", "move 10,20 +1 -1" or "wheel 0,120". Of several
    // moves in a row only the last counts.
    QString take() {
        waitUntilQuiet();
        written.clear();
        return std::exchange(input, {}).join(' ');
    }

    // The text that the keys wrote since the last call.
    QString takeText() {
        waitUntilQuiet();
        input.clear();
        return std::exchange(written, {});
    }

protected:
    void keyPressEvent(QKeyEvent *event) override {
        written += event->text();
        note("+" + QKeySequence(event->key()).toString());
    }
    void keyReleaseEvent(QKeyEvent *event) override { note("-" + QKeySequence(event->key()).toString()); }
    void mousePressEvent(QMouseEvent *event) override { note("+" + QString::number(event->button())); }
    void mouseReleaseEvent(QMouseEvent *event) override { note("-" + QString::number(event->button())); }
    void mouseMoveEvent(QMouseEvent *event) override {
        if (!input.isEmpty() && input.constLast().startsWith("move"))
            input.removeLast();
        note(QString("move %1,%2").arg(event->globalPosition().x()).arg(event->globalPosition().y()));
    }
    void wheelEvent(QWheelEvent *event) override {
        note(QString("wheel %1,%2").arg(event->angleDelta().x()).arg(event->angleDelta().y()));
    }

private:
    void note(const QString &event) {
        input += event;
        lastEvent.start();
    }
    void waitUntilQuiet() {
        settle();
        lastEvent.start();
        waitUntil([this] { return lastEvent.hasExpired(50); });
    }

    QElapsedTimer lastEvent;
    QStringList input;
    QString written;
};
