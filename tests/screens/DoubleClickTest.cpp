#include "Platform/X11Connection.h"
#include "screens/Stage.h"

#include <gtest/gtest.h>

#include <QGuiApplication>
#include <QMouseEvent>
#include <QQmlExpression>
#include <QSignalSpy>
#include <QStyleHints>
#include <QTest>

#include <xcb/xtest.h>

namespace {

struct Control {
    QString kind; // what it is and where; of a list, all entries have the same
    QPoint centre;
};

// What an item of a list is for.
QVariantMap entryOf(const QObject *object) {
    for (auto item = qobject_cast<const QQuickItem *>(object); item; item = item->parentItem())
        if (const QVariant entry = item->property("entry"); entry.isValid())
            return entry.toMap();
    return {};
}

// The first control that is seen and isn't like one that has been tried.
std::optional<Control> findNew(QQuickItem *item, const QSet<QString> &tried, QRectF area, QString path = {}) {
    if (!item->isVisible() || !item->isEnabled())
        return {};
    const QRectF own = item->mapRectToScene(item->boundingRect());
    if (item->clip())
        area &= own;
    path += QString(item->metaObject()->className()).section("_QML", 0, 0) + ' ';
    if (item->activeFocusOnTab() && area.contains(own.center())) {
        const QString kind = path + item->property("text").toString().remove(entryOf(item)["name"].toString());
        if (!tried.contains(kind))
            return Control{kind, own.center().toPoint()};
    }
    for (QQuickItem *child : item->childItems())
        if (const std::optional<Control> found = findNew(child, tried, area, path))
            return found;
    return {};
}

std::unique_ptr<QSignalSpy> spyOnClicksOf(const QObject &control) {
    for (int method = 0; method < control.metaObject()->methodCount(); ++method)
        if (const QMetaMethod signal = control.metaObject()->method(method); signal.name() == "clicked")
            return std::make_unique<QSignalSpy>(&control, signal);
    return nullptr;
}

// A hand on the real pointer.
class Hand : public QObject {
public:
    explicit Hand(TestWindow &window) : window(window) { window.installEventFilter(this); }

    void moveTo(QPoint place) {
        xcb_warp_pointer(x11, XCB_NONE, xcb_window_t(window.winId()), 0, 0, 0, 0, qint16(place.x()), qint16(place.y()));
        x11.flush();
        EXPECT_TRUE(waitUntil([&] { return lastPlace == place; }));
    }

    // Returns whether it has worked something else than the click before, or once more what isn't meant for quick ones.
    bool click() {
        hasReleased = false;
        for (const quint8 type : {XCB_BUTTON_PRESS, XCB_BUTTON_RELEASE})
            xcb_test_fake_input(x11, type, 1, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
        x11.flush();
        EXPECT_TRUE(waitUntil([&] { return hasReleased; }));
        settle();
        const bool hasWorked = clicks && !clicks->isEmpty();
        return isElsewhere || (hasWorked && !isForEach);
    }

private:
    bool eventFilter(QObject *, QEvent *event) override {
        if (!event->isSinglePointEvent())
            return false;
        const auto &pointer = static_cast<const QSinglePointEvent &>(*event);
        lastPlace = pointer.position().toPoint();
        if (event->type() == QEvent::MouseButtonRelease) {
            QObject *taker = pointer.exclusiveGrabber(pointer.points().first());
            const QVariant entry = entryOf(taker)["id"];
            const QString text = taker ? taker->property("text").toString() : QString();
            isForEach = taker && taker->property("takesEachClick").toBool();
            isElsewhere = taker && (taker != lastTaker || entry != lastEntry) && !(isForEach && text == lastText);
            lastTaker = taker;
            lastText = text;
            lastEntry = entry;
            clicks = taker ? spyOnClicksOf(*taker) : nullptr;
            hasReleased = true;
        }
        return false;
    }

    TestWindow &window;
    const X11Connection x11;
    QPoint lastPlace;
    QPointer<QObject> lastTaker;
    QString lastText;
    QVariant lastEntry; // what that was for
    std::unique_ptr<QSignalSpy> clicks;
    bool isForEach = false, isElsewhere = false, hasReleased = false;
};

} // namespace

// Somebody who double-clicks everything, on every screen and in every dialog. The second click must do nothing, neither
// to what the first has put in its control's place nor to the control itself.
TEST(DoubleClickTest, DoesNothingThatNobodyAimedAt) {
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software); // no picture is looked at
    QStyleHints *hints = QGuiApplication::styleHints();
    QSet<QString> tried;
    for (const auto &[name, prepare] : Pictures::all()) {
        SCOPED_TRACE(name);
        Stage stage;
        hints->setMouseDoubleClickInterval(-1); // the usual one
        prepare(stage);
        hints->setMouseDoubleClickInterval(3600'000); // however busy the machine is
        TestWindow &window = stage.window;
        if (window.source().fileName() != "ScreenStack.qml")
            continue; // a component by itself, with nothing behind it
        QObject *root = window.rootObject();
        if (QQmlExpression(qmlContext(root), root, "Modals.open.length").evaluate().toInt() > 0)
            QTest::qWait(800); // a dialog that has opened by itself takes no press before it can have been seen
        Hand hand(window);
        const auto next = [&] {
            window.grabWindow(); // puts everything in its place
            return findNew(window.contentItem(), tried, QRectF({}, window.size()));
        };
        while (const std::optional<Control> control = next()) {
            tried += control->kind;
            hand.moveTo({1, 1});
            hand.moveTo(control->centre);
            hand.click();
            stage.program.clock.advance(150ms);
            window.grabWindow();
            EXPECT_FALSE(hand.click()) << control->kind.toStdString();
        }
    }
}
