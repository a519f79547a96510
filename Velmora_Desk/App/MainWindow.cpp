#include "App/MainWindow.h"

#include "Platform/Session/LauncherEntry.h"
#include "Platform/Session/Memory.h"
#include "Views/Engine.h"

#include <QGuiApplication>
#include <QIcon>
#include <QQmlEngine>
#include <QScreen>
#include <QShortcut>
#include <QtQml/qqmlextensionplugin.h>

Q_IMPORT_QML_PLUGIN(VelmoraPlugin)

namespace {

// For the border and the title bar that the desktop puts around the window.
constexpr QSize roomForFrame(10, 40);

constexpr auto restTime = 300ms; // after which nobody drags the window any more

// On a display of this height the program takes its smaller sizes.
bool isFourteenInchDisplay() {
    const QScreen *screen = QGuiApplication::primaryScreen();
    return screen && qRound(screen->size().height() * screen->devicePixelRatio()) == 1800;
}

const QScreen &screenNearest(QPoint point) {
    const auto distance = [point](const QScreen *screen) {
        const QRect area = screen->geometry();
        return (point - QPoint(std::clamp(point.x(), area.left(), area.right()),
                               std::clamp(point.y(), area.top(), area.bottom())))
            .manhattanLength();
    };
    return *std::ranges::min(QGuiApplication::screens(), {}, distance);
}

} // namespace

MainWindow::MainWindow(Clock &clock, Queue &main, ImageCache &images, QVariantMap properties)
    : clock(clock), main(main), images(images), properties(std::move(properties)) {}

MainWindow::~MainWindow() = default;

void MainWindow::show(bool takesKeyboard) {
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

        for (const auto moved : {&QWindow::xChanged, &QWindow::yChanged})
            connect(view.get(), moved, this, &MainWindow::awaitRest);
        fit();
        // The screen that it was left on may have gone. Otherwise the desktop finds a place for it.
        if (place && view->screen()->availableVirtualGeometry().contains(QRect(*place, view->size())))
            view->setFramePosition(*place);
        bookmark.leadBack(*view);
    }
    view->setProperty("_q_showWithoutActivating", !takesKeyboard);
    view->show();
    if (!takesKeyboard)
        return;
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

// A smaller screen gets a smaller picture: Main.qml scales what is in it. Otherwise the window stays as and where it
// is.
void MainWindow::fit() {
    // Its own size has no say in which screen it is on: else each could change the other for ever.
    const QScreen &screen = screenNearest(view->position() + QRect({}, design).center());
    connect(&screen, &QScreen::availableGeometryChanged, this, &MainWindow::awaitRest, Qt::UniqueConnection);
    const QRect available = screen.availableGeometry();
    const QSize size = design.boundedTo(design.scaled(available.size() - roomForFrame, Qt::KeepAspectRatio));
    const bool isNew = size != view->size();
    if (!isNew && !mayHaveBeenMoved)
        return;
    mayHaveBeenMoved = isNew;
    if (isNew)
        awaitRest(); // the desktop may answer with a place of its own
    view->setMinimumSize({});
    view->setMaximumSize(design);
    if (view->isVisible()) {
        // Whole, if that takes no more than a step to the left or up, and in one: some desktops put a window that
        // doesn't fit onto another screen.
        const QRect room = available.marginsRemoved(view->frameMargins());
        const QPoint last = room.bottomRight() - QRect({}, size).bottomRight();
        view->setGeometry(
            {{std::min(view->x(), std::max(room.x(), last.x())), std::min(view->y(), std::max(room.y(), last.y()))},
             size});
    } else { // the desktop finds a place for it
        view->resize(size);
    }
    view->setMinimumSize(size);
    view->setMaximumSize(size);
}

void MainWindow::awaitRest() {
    rest = clock.after(restTime, main, [this] {
        if (view)
            fit();
    });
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
