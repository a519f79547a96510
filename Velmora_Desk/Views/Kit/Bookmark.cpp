#include "Views/Kit/Bookmark.h"

#include <QQuickWindow>

#include <algorithm>

namespace {

// Each screen has its place in this property.
constexpr char placeOfPerson[] = "placeOfPerson";

bool isField(const QQuickItem *item) { return item->flags() & QQuickItem::ItemAcceptsInputMethod; }

// An item among its siblings: what it is, its text, and its number among those that have both in common.
QString nameOf(const QQuickItem *item) {
    const auto plainName = [](const QQuickItem *each) -> QString {
        const QString type = QString(each->metaObject()->className()).section("_QML", 0, 0); // a number follows
        return isField(each) ? type : type + ' ' + each->property("text").toString();
    };
    const QString name = plainName(item);
    int number = 0;
    for (const QQuickItem *sibling : item->parentItem()->childItems()) {
        if (sibling == item)
            break;
        number += plainName(sibling) == name;
    }
    return name + ' ' + QString::number(number);
}

QStringList pathOf(const QQuickItem *item) {
    QStringList path;
    for (; item && item->parentItem(); item = item->parentItem())
        path.prepend(nameOf(item));
    return path;
}

QQuickItem *itemAt(const QStringList &path, QQuickItem *root) {
    for (const QString &name : path) {
        const QList<QQuickItem *> children = root->childItems();
        const auto next = std::ranges::find(children, name, nameOf);
        if (next == children.end())
            return nullptr;
        root = *next;
    }
    return root;
}

// What has the keyboard whenever the window has it.
QQuickItem *focusedIn(QQuickItem *scope) {
    while (scope->isFocusScope() && scope->scopedFocusItem())
        scope = scope->scopedFocusItem();
    return scope;
}

void forEachScrolled(QQuickItem *item, const auto &visit) {
    if (item->inherits("QQuickFlickable") && !item->property("atYBeginning").toBool())
        visit(item);
    for (QQuickItem *child : item->childItems())
        forEachScrolled(child, visit);
}

// As far as its content reaches by now; true when that is all the way.
bool scroll(QQuickItem *view, qreal place) {
    const qreal end = view->property("originY").toReal() + view->property("contentHeight").toReal() +
                      view->property("bottomMargin").toReal() - view->height();
    if (end > view->property("contentY").toReal())
        view->setProperty("contentY", std::min(place, end));
    return place <= end;
}

} // namespace

void Bookmark::put() {
    // Who has done nothing since is still on the way to where he was.
    if (!screen || !window() || !ahead.keyboard.isEmpty())
        return;
    const QQuickItem *focused = focusedIn(window()->contentItem());
    const int from = focused->property("selectionStart").toInt(), to = focused->property("selectionEnd").toInt(),
              caret = focused->property("cursorPosition").toInt();
    Place place{pathOf(focused), focused->property("focusReason").value<Qt::FocusReason>(), caret == from ? to : from,
                caret};
    forEachScrolled(window()->contentItem(), [&](const QQuickItem *view) {
        place.scrolled.emplaceBack(pathOf(view), view->property("contentY").toReal());
    });
    screen->setProperty(placeOfPerson, QVariant::fromValue(place));
}

void Bookmark::leadBack(QObject *next) {
    screen = next;
    ahead = screen ? screen->property(placeOfPerson).value<Place>() : Place();
    follow(); // the next key may be waiting
}

void Bookmark::itemChange(ItemChange change, const ItemChangeData &data) {
    QQuickItem::itemChange(change, data);
    if (change != ItemSceneChange || !data.window)
        return;
    data.window->installEventFilter(this);
    // All is in its place then, and not yet drawn.
    connect(data.window, &QQuickWindow::afterAnimating, this, &Bookmark::follow);
}

bool Bookmark::eventFilter(QObject *, QEvent *event) {
    if (event->type() == QEvent::Hide)
        put();
    // The person has begun to work in the window.
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::KeyPress ||
        event->type() == QEvent::Wheel)
        ahead = {};
    return false;
}

void Bookmark::follow() {
    if (!window())
        return;
    QQuickItem *item = ahead.keyboard.isEmpty() ? nullptr : itemAt(ahead.keyboard, window()->contentItem());
    if (item && item->isVisible() && item->isEnabled()) {
        ahead.keyboard.clear();
        item->forceActiveFocus(ahead.reason); // which may scroll to it
        if (isField(item))
            QMetaObject::invokeMethod(item, "select", Q_ARG(int, ahead.selectedFrom), Q_ARG(int, ahead.caret));
    }
    ahead.scrolled.removeIf([this](const auto &place) {
        QQuickItem *view = itemAt(place.first, window()->contentItem());
        return view && scroll(view, place.second);
    });
}
