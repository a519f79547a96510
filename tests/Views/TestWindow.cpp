#include "Views/TestWindow.h"

#include "App/Services.h"
#include "support/TestClock.h"
#include "Views/Engine.h"

#include <gtest/gtest.h>

#include <QAccessible>
#include <QQmlComponent>
#include <QTest>
#include <QtQml/qqmlextensionplugin.h>

Q_IMPORT_QML_PLUGIN(VelmoraPlugin)

// Qt, when it draws without a graphics card, never frees the pictures that it has drawn.
extern "C" const char *__lsan_default_suppressions() { return "leak:libQt6Quick.so\nleak:libQt6Gui.so\n"; }

namespace {

QString nameOf(QQuickItem *item) {
    const QAccessibleInterface *control = item ? QAccessible::queryAccessibleInterface(item) : nullptr;
    const QString name = control ? control->text(QAccessible::Name) : QString();
    // Buttons are named after their text only while somebody listens on the accessibility bus.
    return name.isEmpty() && item && item->inherits("QQuickAbstractButton") ? item->property("text").toString() : name;
}

// Of several controls with this name, finds the topmost one that takes input.
void search(const QString &name, QQuickItem *item, QQuickItem *&found) {
    if (!item->isVisible())
        return;
    const bool isText = item->inherits("QQuickText");
    if (isText ? !found && item->property("text") == name : nameOf(item) == name && (!found || item->isEnabled()))
        found = item;
    for (QQuickItem *child : item->childItems())
        search(name, child, found);
}

} // namespace

TestWindow::TestWindow(Services &services) {
    prepareEngine(*engine(), services.images);
    setColor(Qt::black);
    resize(1330, 850);
    setResizeMode(SizeRootObjectToView);
    setInitialProperties({{"navigation", QVariant::fromValue(&services.navigation)},
                          {"updates", QVariant::fromValue(&services.updates)}});
    setSource(QUrl("qrc:/Velmora/ScreenStack.qml"));
    show();
    requestActivate();
    waitUntil([this] { return isActive(); }); // only then does it have the keyboard
    settle();
}

void TestWindow::showQml(const QByteArray &qml) {
    setSource({});
    const auto component = new QQmlComponent(engine(), this);
    component->setData("import QtQuick\nimport Velmora\n" + qml,
                       {}); // with an address, Qt 6.8 would look for its parts there
    setContent(component->url(), component, component->create());
    settle();
}

QQuickItem *TestWindow::find(const QString &name) {
    grabWindow(); // puts everything in its place
    QQuickItem *found = nullptr;
    search(name, contentItem(), found);
    return found;
}

QString TestWindow::focused() const { return nameOf(activeFocusItem()); }

void TestWindow::press(Qt::Key key, const QString &text, Qt::KeyboardModifiers modifiers) {
    if (key == std::exchange(lastKey, key))
        QTest::sendKeyEvent(QTest::Click, this, Qt::Key_unknown, QString(),
                            {}); // else it is one deed: see `PressGuard`
    QTest::sendKeyEvent(QTest::Click, this, key, text, modifiers);
    settle();
}

void TestWindow::click(const QString &name) {
    const QPointF place = centreOf(name);
    if ((place - pointer).manhattanLength() <= 20)
        QTest::mouseMove(this, {}); // a hand that stays in its place clicks twice: see `PressGuard`
    clickAt(place);
}

void TestWindow::clickAt(QPointF place) {
    mouse(QEvent::MouseButtonPress, place);
    mouse(QEvent::MouseButtonRelease, place);
}

void TestWindow::drag(const QString &from, const QString &to) {
    const QPointF start = centreOf(from), end = centreOf(to);
    mouse(QEvent::MouseButtonPress, start);
    for (int step = 1; step <= 8; ++step)
        mouse(QEvent::MouseMove, start + (end - start) * step / 8);
    mouse(QEvent::MouseButtonRelease, end);
}

QPointF TestWindow::centreOf(const QString &name) {
    if (const QQuickItem *item = find(name))
        return item->mapToScene(QPointF(item->width() / 2, item->height() / 2));
    ADD_FAILURE() << "Nothing is named " << name.toStdString();
    return {-1, -1};
}

void TestWindow::mouse(QEvent::Type type, QPointF place) {
    pointer = place;
    if (type == QEvent::MouseMove)
        QTest::mouseMove(this, place.toPoint());
    else
        QTest::mouseEvent(type == QEvent::MouseButtonPress ? QTest::MousePress : QTest::MouseRelease, this,
                          Qt::LeftButton, {}, place.toPoint());
    if (type == QEvent::MouseMove)
        grabWindow(); // moves are handed on with the next picture
    settle();
}
