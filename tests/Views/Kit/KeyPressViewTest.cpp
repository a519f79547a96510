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
    other.forceActiveFocus();
    const auto press = [&](Qt::Key key) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
        QCoreApplication::sendEvent(&window, &event);
    };

    press(Qt::Key_A);
    EXPECT_EQ(model.keyCodesText(), "");
    model.setCaptureEnabled(true);
    press(Qt::Key_Control);
    press(Qt::Key_Tab);
    EXPECT_TRUE(view.hasActiveFocus());
    EXPECT_EQ(model.keyCodesText(), "55+48");
    model.setCaptureEnabled(false);
    press(Qt::Key_A);
    EXPECT_EQ(model.displayKeysText(), "CTRL + TAB");
}
