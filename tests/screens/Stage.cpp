#include "screens/Stage.h"

#include <QCursor>
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QTimer>
#include <QtQml/qqmlextensionplugin.h>

Q_IMPORT_QML_PLUGIN(VelmoraPlugin)

namespace {

void wait(int milliseconds) {
    QEventLoop pause;
    QTimer::singleShot(milliseconds, &pause, &QEventLoop::quit);
    pause.exec();
}

} // namespace

Stage::Stage() {
    prepareEngine(*window.engine(), images);
    window.setResizeMode(QQuickView::SizeRootObjectToView);
    window.setColor(Qt::black);
    window.resize(1330, 850);
    window.setInitialProperties({{"navigation", QVariant::fromValue(&program.navigation)}});
    window.setSource(QUrl("qrc:/Velmora/ScreenStack.qml"));
    window.show();
}

void Stage::show(const QString &component, const QVariantMap &properties) {
    window.setInitialProperties({{"component", component}, {"properties", properties}});
    window.setSource(QUrl("qrc:/screens/Alone.qml"));
}

void Stage::movePointerTo(QPoint place) {
    wait(300); // until the window is where it will stay
    QCursor::setPos(window.mapToGlobal(place));
}

QImage Stage::draw(QSize size) {
    window.resize(size);
    QElapsedTimer time;
    time.start();
    QImage picture, last;
    do {
        last = picture;
        wait(150);
        picture = window.grabWindow();
    } while (picture != last && time.elapsed() < 2000);
    return picture;
}
