/*
 * Records which item has the keyboard and how far areas are scrolled, as paths of names instead of
 * pointers, so that they can be looked up in another window. put() fills the record; leadBack()
 * then has follow() run at every afterAnimating of the new window. follow() strikes out what it
 * has restored and calls close() once nothing is left.
 */
#include "Views/Bookmark.h"

#include <QQuickItem>

#include <algorithm>

namespace {

// An item among its siblings: what it is, its text, and its number among those that have both in common.
QString nameOf(const QQuickItem *item) {
    const auto plainName = [](const QQuickItem *each) -> QString {
        const QString type = QString(each->metaObject()->className()).section("_QML", 0, 0); // a number follows
        return type + ' ' + each->property("text").toString();
    };
    // Of two siblings of the class Button_QMLTYPE_7 with the text "Save", the first is "Button
    // Save 0" and the second "Button Save 1".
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
    // The topmost item has no parent and is left out, so itemAt() has to start from it; null gives
    // an empty path.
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

void forEachScrolled(QQuickItem *item, const auto &visit) {
    if (item->inherits("QQuickFlickable") && !item->property("atYBeginning").toBool())
        visit(item);
    for (QQuickItem *child : item->childItems())
        forEachScrolled(child, visit);
}

// As far as its content reaches by now; true when that is all the way.
bool scroll(QQuickItem *view, qreal place) {
    // With 900 of content, no margin and a height of 400 the end is 500: a place of 700 scrolls to
    // 500 and returns false, and is tried again until the content has grown to 1100.
    const qreal end = view->property("originY").toReal() + view->property("contentHeight").toReal() +
                      view->property("bottomMargin").toReal() - view->height();
    if (end > view->property("contentY").toReal())
        view->setProperty("contentY", std::min(place, end));
    return place <= end;
}

} // namespace

void Bookmark::put(const QQuickWindow &left) {
    const QQuickItem *focused = left.activeFocusItem();
    keyboard = pathOf(focused);
    reason = focused ? focused->property("focusReason").value<Qt::FocusReason>() : Qt::OtherFocusReason;
    scrolled.clear();
    forEachScrolled(left.contentItem(), [this](const QQuickItem *view) {
        scrolled.emplaceBack(pathOf(view), view->property("contentY").toReal());
    });
}

void Bookmark::leadBack(QQuickWindow &next) {
    window = &next;
    // All is in its place then, and not yet drawn.
    connect(window, &QQuickWindow::afterAnimating, this, &Bookmark::follow);
}

void Bookmark::close() {
    if (window)
        disconnect(window, nullptr, this, nullptr);
    window = nullptr;
}

void Bookmark::follow() {
    QQuickItem *item = keyboard.isEmpty() ? nullptr : itemAt(keyboard, window->contentItem());
    if (item && item->isVisible() && item->isEnabled()) {
        keyboard.clear();
        item->forceActiveFocus(reason); // which may scroll to it
    }
    // After the focus, so that the recorded place has the last word; a view that isn't found stays
    // in the list for the next time.
    scrolled.removeIf([this](const auto &place) {
        QQuickItem *view = itemAt(place.first, window->contentItem());
        return view && scroll(view, place.second);
    });
    if (keyboard.isEmpty() && scrolled.isEmpty())
        close();
}
