#pragma once

#include "Platform/X11Connection.h"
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
        const uint32_t off = XCB_AUTO_REPEAT_MODE_OFF; // a key may be held for long on a busy computer
        xcb_change_keyboard_control(x11, XCB_KB_AUTO_REPEAT_MODE, &off);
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
    bool nativeEvent(const QByteArray &, void *message, qintptr *) override {
        const auto &event = *static_cast<const xcb_client_message_event_t *>(message);
        const bool isMark = (event.response_type & 0x7f) == XCB_CLIENT_MESSAGE && event.type == mark;
        hasMarkCome = hasMarkCome || isMark;
        return isMark;
    }

private:
    void note(const QString &event) {
        input += event;
        lastEvent.start();
    }
    void waitUntilQuiet() {
        settle();
        catchUp();
        lastEvent.start();
        waitUntil([this] { return lastEvent.hasExpired(50); });
        catchUp();
    }
    // Silence alone may only mean that the display has had no processor. A mark comes behind all that it has sent.
    void catchUp() {
        const xcb_client_message_event_t event = {
            .response_type = XCB_CLIENT_MESSAGE, .format = 32, .window = xcb_window_t(winId()), .type = mark};
        x11.sync();
        xcb_send_event(x11, false, event.window, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char *>(&event));
        x11.flush();
        waitUntil([this] { return std::exchange(hasMarkCome, false); });
    }

    const X11Connection x11;
    const xcb_atom_t mark = x11.atom("VELMORA_TEST_MARK");
    bool hasMarkCome = false;
    QElapsedTimer lastEvent;
    QStringList input;
    QString written;
};
