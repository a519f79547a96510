#pragma once

#include <QQuickItem>
#include <QQuickView>

struct Services;

// The program's screens as they are drawn, worked with a pointer and a keyboard. Controls go by their accessible names.
class TestWindow : public QQuickView {
public:
    // Shows the stack of screens.
    explicit TestWindow(Services &services);

    // Shows this in its place: QML that may use all of the program's.
    void showQml(const QByteArray &qml);

    // The control of that name that is seen; none when there is none.
    QQuickItem *find(const QString &name);
    // The name of the control that has the keyboard.
    QString focused() const;

    // Without haste, as the clicks below.
    void press(Qt::Key key, const QString &text = {}, Qt::KeyboardModifiers modifiers = {});
    // The pointer comes from elsewhere, and stays.
    void click(const QString &name);
    void clickAt(QPointF place);
    // Presses in the middle of one control, moves to the middle of another, and lets go.
    void drag(const QString &from, const QString &to);

    QPointF centreOf(const QString &name);
    void mouse(QEvent::Type type, QPointF place);

private:
    QPointF pointer;
    Qt::Key lastKey = Qt::Key_unknown;
};
