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

constexpr auto restTime = 300ms; // after which nobody moves the window any more

// After a change of the screens, desktops move windows and panels by themselves for a while.
constexpr int looksAfterChange = 10;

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

QRect movedInto(const QRect &area, QRect frame) {
    const QPoint last = area.bottomRight() - QRect({}, frame.size()).bottomRight();
    frame.moveTo(std::max(area.x(), std::min(frame.x(), last.x())), std::max(area.y(), std::min(frame.y(), last.y())));
    return frame;
}

} // namespace

MainWindow::MainWindow(Clock &clock, Queue &main, ImageCache &images, QVariantMap properties)
    : clock(clock), main(main), images(images), properties(std::move(properties)) {
    connect(&areas, &ScreenAreas::changed, this, [this] {
        looks = looksAfterChange;
        awaitRest();
    });
}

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

        looks = 1; // its frame may be larger than expected
        const QRect area = areas.freeOn(place ? screenOfWindowAt(*place) : screenWithPointer());
        const QSize size = sizeIn(area);
        QRect frame({}, size + border);
        frame.moveCenter(area.center());
        if (place)
            frame.moveTopLeft(*place);
        view->setMinimumSize(size);
        view->setMaximumSize(size);
        view->resize(size);
        view->setFramePosition(movedInto(area, frame).topLeft());
        for (const auto moved : {&QWindow::xChanged, &QWindow::yChanged})
            connect(view.get(), moved, this, &MainWindow::awaitRest);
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
        border = view->frameGeometry().size() - view->size();
        view->hide(); // its screens note where the person is
    }
    view.reset();
    giveBackFreedMemory();
}

// Its own size has no say in which screen it is on: else each could change the other for ever.
const QScreen &MainWindow::screenOfWindowAt(QPoint corner) const {
    return screenNearest(corner + QRect({}, design).center());
}

// A smaller screen gets a smaller picture: Main.qml scales what is in it.
QSize MainWindow::sizeIn(const QRect &area) const {
    return design.boundedTo(design.scaled(area.size() - roomForFrame, Qt::KeepAspectRatio));
}

// The window gets the size for its screen. Where it lies is up to the person, unless the screens have changed: then all
// of it is to be seen.
void MainWindow::fit() {
    if (areas.isButtonHeld())
        return awaitRest();
    const QRect area = areas.freeOn(screenOfWindowAt(view->framePosition()));
    const QSize size = sizeIn(area);
    if (size != view->maximumSize())
        looks = looksAfterChange;
    if (looks == 0)
        return;
    --looks;
    awaitRest();
    const QMargins frame = view->frameMargins();
    const QRect wanted = movedInto(area, {view->framePosition(), size.grownBy(frame)}).marginsRemoved(frame);
    if (wanted == view->geometry())
        return;
    view->setMinimumSize({});
    view->setMaximumSize(design);
    view->setGeometry(wanted); // in one step: some desktops put a window that doesn't fit onto another screen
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
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::KeyPress)
        Q_EMIT personActs();
    if (event->type() != QEvent::Close)
        return QObject::eventFilter(object, event);
    event->ignore();
    Q_EMIT closed();
    return true;
}
