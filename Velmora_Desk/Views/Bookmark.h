#pragma once

#include <QPointer>
#include <QQuickWindow>

// Where a person has left a window: which control had the keyboard, and how far each area was scrolled. A later window
// with the same screens is led back there. What has changed meanwhile, as a list that is shorter, is left out.
class Bookmark : public QObject {
public:
    void put(const QQuickWindow &window);

    // Its screens may take some pictures until they are there.
    void leadBack(QQuickWindow &window);
    // The person has begun to work in the window.
    void close();

private:
    // Each name of an item and of those around it, from the window inwards.
    using Path = QStringList;

    void follow();

    Path keyboard;
    Qt::FocusReason reason = Qt::OtherFocusReason; // for which the keyboard went there
    QList<std::pair<Path, qreal>> scrolled;
    QPointer<QQuickWindow> window; // that is being led back
};
