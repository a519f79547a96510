#include "App/MainWindow.h"

#include "Platform/Session/LauncherEntry.h"
#include "Platform/Session/Memory.h"
#include "Views/Engine.h"

#include <QGuiApplication>
#include <QIcon>
#include <QQmlEngine>
#include <QQuickView>
#include <QScreen>
#include <QShortcut>
#include <QtQml/qqmlextensionplugin.h>

Q_IMPORT_QML_PLUGIN(VelmoraPlugin)

namespace {

// For the border and the title bar that the desktop puts around the window.
constexpr QSize roomForFrame(10, 40);

// On a display of this height the program takes its smaller sizes.
bool isFourteenInchDisplay() {
    const QScreen *screen = QGuiApplication::primaryScreen();
    return screen && qRound(screen->size().height() * screen->devicePixelRatio()) == 1800;
}

} // namespace

MainWindow::MainWindow(ImageCache &images, QVariantMap properties)
    : images(images), properties(std::move(properties)) {}

MainWindow::~MainWindow() = default;

void MainWindow::show() {
    if (!view) {
        design = isFourteenInchDisplay() ? QSize(1250, 750) : QSize(1330, 850);
        view = std::make_unique<QQuickView>();
        view->setTitle("Quelbrin Keyboard");
        view->setIcon(QIcon(LauncherEntry::icon));
        prepareEngine(*view->engine(), images);
        view->setResizeMode(QQuickView::SizeRootObjectToView);
        QVariantMap all = properties;
        all.insert("designSize", design);
        view->setInitialProperties(all);
        view->setSource(QUrl("qrc:/Velmora/Main.qml"));
        view->installEventFilter(this);
        connect(new QShortcut(QKeySequence(Qt::CTRL | Qt::Key_Q), view.get()), &QShortcut::activated, this,
                &MainWindow::quitPressed);
        connect(view.get(), &QQuickWindow::frameSwapped, this, &MainWindow::painted,
                Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));

        connect(view.get(), &QWindow::screenChanged, this, &MainWindow::fit);
        fit();
        // The screen that it was left on may have gone. Otherwise the desktop finds a place for it.
        if (place && view->screen()->availableVirtualGeometry().contains(QRect(*place, view->size())))
            view->setFramePosition(*place);
        bookmark.leadBack(*view);
    }
    view->show();
    view->raise();
    view->requestActivate();
}

void MainWindow::hide() {
    if (view) {
        place = view->framePosition();
        bookmark.put(*view);
    }
    view.reset();
    giveBackFreedMemory();
}

void MainWindow::fit() {
    if (!view)
        return;
    // A smaller screen gets a smaller picture: Main.qml scales what is in it.
    const QScreen *screen = view->screen();
    connect(screen, &QScreen::availableGeometryChanged, this, &MainWindow::fit, Qt::UniqueConnection);
    const QRect available = screen->availableGeometry();
    const QSize size = design.boundedTo(design.scaled(available.size() - roomForFrame, Qt::KeepAspectRatio));
    view->setMinimumSize(size);
    view->setMaximumSize(size);
    view->resize(size);
    if (!view->isVisible())
        return; // the desktop finds a place for it
    const QRect frame(view->framePosition(), size.grownBy(view->frameMargins()));
    const QPoint beyond = frame.bottomRight() - available.bottomRight();
    const QPoint corner(std::max(available.x(), frame.x() - std::max(0, beyond.x())),
                        std::max(available.y(), frame.y() - std::max(0, beyond.y())));
    if (corner != frame.topLeft())
        view->setFramePosition(corner);
}

bool MainWindow::eventFilter(QObject *object, QEvent *event) {
    const bool isBegun = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::KeyPress;
    if (isBegun)
        Q_EMIT personActs();
    if (isBegun || event->type() == QEvent::Wheel)
        bookmark.close();
    if (event->type() != QEvent::Close)
        return QObject::eventFilter(object, event);
    event->ignore();
    Q_EMIT closed();
    return true;
}
