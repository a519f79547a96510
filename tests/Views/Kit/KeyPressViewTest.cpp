/*
 * Sends key events to the view that records key combinations and reads the result from its model.
 * One test goes through a window, where focus decides who gets a key; the other sends events
 * straight to the view and looks at which ones it accepts.
 */
#include "Views/Kit/KeyPressView.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QQuickWindow>

TEST(KeyPressView, HasTheKeyboardWhileKeysAreRecorded) {
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software); // nothing is drawn
    QQuickWindow window;
    KeyCaptureModel model;
    KeyPressView view;
    view.setModel(&model);
    view.setParentItem(window.contentItem());
    QQuickItem other(window.contentItem());
    // Another item has the focus at first, so the view must take it when the recording starts.
    other.forceActiveFocus();
    const auto press = [&](Qt::Key key) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
        QCoreApplication::sendEvent(&window, &event);
    };

    press(Qt::Key_A);
    EXPECT_EQ(model.keyCodesText(), "");
    model.setCaptureEnabled(true);
    press(Qt::Key_Control);
    // Tab usually moves the focus on; here it has to be recorded and the focus has to stay.
    press(Qt::Key_Tab);
    EXPECT_TRUE(view.hasActiveFocus());
    EXPECT_EQ(model.keyCodesText(), "59+48");
    model.setCaptureEnabled(false);
    press(Qt::Key_A);
    EXPECT_EQ(model.displayKeysText(), "CTRL + TAB");
}

TEST(KeyPressView, AKeyPressedAgainEndsTheRecordingAndDoesNotActWhileItIsHeld) {
    KeyCaptureModel model;
    KeyPressView view;
    view.setModel(&model);
    const auto swallows = [&](QEvent::Type type, Qt::Key key, bool isRepeated = false) {
        QKeyEvent event(type, key, Qt::NoModifier, {}, isRepeated);
        QCoreApplication::sendEvent(&view, &event);
        return event.isAccepted();
    };

    model.startKeyCapture();
    // Five different keys fill the combination. Control pressed again in between does not end the
    // recording, and Q as the sixth is not kept. The repeat of a held Q does not count as pressing
    // it again.
    for (const Qt::Key key : {Qt::Key_Control, Qt::Key_A, Qt::Key_S, Qt::Key_D, Qt::Key_F, Qt::Key_Control, Qt::Key_Q})
        swallows(QEvent::KeyPress, key);
    swallows(QEvent::KeyPress, Qt::Key_Q, true);
    EXPECT_TRUE(model.isCaptureEnabled());

    EXPECT_TRUE(swallows(QEvent::KeyPress, Qt::Key_Q));
    EXPECT_FALSE(model.isCaptureEnabled()) << "also a key that was one too many";
    EXPECT_EQ(model.displayKeysText(), "CTRL + A + S + D + F");
    // Q is still held after it has ended the recording, so its repeats are swallowed, also as the
    // event that Qt sends ahead of shortcuts. Tab is a new key and passes.
    EXPECT_TRUE(swallows(QEvent::ShortcutOverride, Qt::Key_Q, true));
    EXPECT_TRUE(swallows(QEvent::KeyPress, Qt::Key_Q, true));
    EXPECT_FALSE(swallows(QEvent::KeyPress, Qt::Key_Tab));
}
