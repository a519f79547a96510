#include "Views/Kit/PressGuard.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <QStyleHints>

#include <algorithm>

namespace {

constexpr int slowestDoubleClick = 500; // milliseconds, unless the person's desktop allows more
constexpr qreal slip = 20;              // of a hand that clicks twice in haste

bool takesPresses(const QQuickItem *item) {
    return item->acceptedMouseButtons() & Qt::LeftButton && !item->inherits("QQuickText") &&
           item->property("interactive") != QVariant(false);
}

// The topmost item that takes a press there, a place in `item`.
QQuickItem *takerAt(QQuickItem *item, QPointF place) {
    const bool isInside = item->contains(place);
    if (!item->isVisible() || !item->isEnabled() || (item->clip() && !isInside))
        return nullptr;
    QList<QQuickItem *> children = item->childItems();
    std::ranges::stable_sort(children, {}, &QQuickItem::z);
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (QQuickItem *taker = takerAt(*child, item->mapToItem(*child, place)))
            return taker;
    }
    return isInside && takesPresses(item) ? item : nullptr;
}

} // namespace

void PressGuard::itemChange(ItemChange change, const ItemChangeData &data) {
    QQuickItem::itemChange(change, data);
    if (change != ItemSceneChange || !data.window)
        return;
    data.window->installEventFilter(this);
    connect(data.window, &QQuickWindow::afterAnimating, this, &PressGuard::look);
}

bool PressGuard::eventFilter(QObject *, QEvent *event) {
    if (!event->isPointerEvent() || !window())
        return false;
    const auto &pointer = static_cast<const QPointerEvent &>(*event);
    const QPointF place = pointer.points().first().position();
    const bool isScrolling = event->type() == QEvent::Wheel;
    if (pressed && (isScrolling || (place - *pressed).manhattanLength() > slip))
        pressed.reset();
    if (isScrolling)
        return false;
    if (pointer.isBeginEvent())
        isIgnoring = !isAimed(place);
    return pointer.isEndEvent() ? std::exchange(isIgnoring, false) : isIgnoring;
}

bool PressGuard::isAimed(QPointF place) {
    look();
    const bool isAimed = !pressed || shown == known || hasBeenSeen();
    if (isAimed) {
        pressed = place;
        known = shown = takerAt(window()->contentItem(), place);
    }
    since.start();
    return isAimed;
}

void PressGuard::look() {
    QQuickItem *now = pressed ? takerAt(window()->contentItem(), *pressed) : nullptr;
    if (!pressed || now == shown)
        return;
    if (hasBeenSeen())
        known = shown;
    shown = now;
    since.start();
}

bool PressGuard::hasBeenSeen() const {
    return since.hasExpired(std::max(slowestDoubleClick, QGuiApplication::styleHints()->mouseDoubleClickInterval()));
}
