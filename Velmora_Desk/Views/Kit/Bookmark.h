#pragma once

#include <QPointer>
#include <QQuickItem>

// Where a person has left each screen: which control had the keyboard, with the caret or the selection in its text, and
// how far each area was scrolled. Whoever comes back, in this window or a later one, is led back there. What has
// changed meanwhile, as a list that is shorter, is left out.
class Bookmark : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT

public:
    // The window is about to show another screen.
    Q_INVOKABLE void put();
    // It shows this one now, which may take some pictures until all of it is there.
    Q_INVOKABLE void leadBack(QObject *screen);

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    bool eventFilter(QObject *, QEvent *event) override;

private:
    // Each name of an item and of those around it, from the window inwards.
    using Path = QStringList;
    struct Place {
        Path keyboard;
        Qt::FocusReason reason = Qt::OtherFocusReason; // for which the keyboard went there
        int selectedFrom = 0, caret = 0;               // in its text
        QList<std::pair<Path, qreal>> scrolled;
    };

    void follow();

    QPointer<QObject> screen;
    Place ahead; // where the person is still to be led
};
