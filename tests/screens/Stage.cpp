/*
 * Shows components, moves the pointer and grabs the window once it is still. Waiting is done in
 * real time, in an event loop, so that the window goes on working meanwhile.
 */
#include "screens/Stage.h"

#include <QCursor>
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QTimer>

namespace {

void wait(int milliseconds) {
    QEventLoop pause;
    QTimer::singleShot(milliseconds, &pause, &QEventLoop::quit);
    pause.exec();
}

} // namespace

void Stage::show(const QString &component, const QVariantMap &properties) {
    window.setInitialProperties({{"component", component}, {"properties", properties}});
    window.setSource(QUrl("qrc:/screens/Alone.qml"));
}

void Stage::movePointerTo(QPoint place) {
    wait(300); // until the window is where it will stay
    QCursor::setPos(window.mapToGlobal(place));
}

void Stage::pointAt(const QString &name) {
    draw({1330, 850});
    movePointerTo(window.centreOf(name).toPoint());
}

QImage Stage::draw(QSize size) {
    window.resize(size);
    QElapsedTimer time;
    time.start();
    // Both start out null, so at least two grabs are made: one picture alone can't tell whether
    // anything moves.
    QImage picture, last;
    do {
        last = picture;
        wait(150);
        picture = window.grabWindow();
    } while (picture != last && time.elapsed() < 2000);
    return picture;
}
