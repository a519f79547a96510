#include "Views/Kit/PressGuard.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <QStyleHints>

#include <algorithm>

namespace {

constexpr qreal slip = 20; // of a hand that clicks twice in haste

// In milliseconds: half a second, unless the person's desktop allows more.
quint64 slowestDoubleClick() { return std::max(500, QGuiApplication::styleHints()->mouseDoubleClickInterval()); }

// Texts and the knobs of switches only seem to: they leave it to what they lie on.
bool takesPresses(const QQuickItem *item) {
    return item->acceptedMouseButtons() & Qt::LeftButton && !item->inherits("QQuickText") &&
           !item->inherits("QQuickRectangle") && item->property("interactive") != QVariant(false);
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

void PressGuard::expectDialog() {
    if (!watched && window())
        watch();
}

void PressGuard::itemChange(ItemChange change, const ItemChangeData &data) {
    QQuickItem::itemChange(change, data);
    if (change != ItemSceneChange || !data.window)
        return;
    data.window->installEventFilter(this);
    // What is new counts from when it was drawn, which may take a while.
    connect(data.window, &QQuickWindow::frameSwapped, this, &PressGuard::look);
}

bool PressGuard::eventFilter(QObject *, QEvent *event) {
    if (!event->isPointerEvent() || !window())
        return false;
    const auto &input = static_cast<const QPointerEvent &>(*event);
    pointer = input.points().first().position();
    const bool isScrolling = event->type() == QEvent::Wheel;
    if (watched && (isScrolling || (pointer - *watched).manhattanLength() > slip))
        watched.reset();
    if (isScrolling)
        return false;
    if (input.isBeginEvent())
        isIgnoring = !isAimed(input.timestamp());
    return input.isEndEvent() ? std::exchange(isIgnoring, false) : isIgnoring;
}

bool PressGuard::isAimed(quint64 time) {
    look();
    // A busy program may come to the second press long after it was made.
    const bool isSecond = time - std::exchange(lastPress, time) <= slowestDoubleClick();
    const bool isAimed = !watched || shown == known || (hasBeenSeen() && !isSecond);
    if (isAimed)
        watch();
    since.start();
    return isAimed;
}

void PressGuard::watch() {
    watched = pointer;
    known = shown = takerAt(window()->contentItem(), pointer);
}

void PressGuard::look() {
    if (!watched || !window())
        return;
    QQuickItem *now = takerAt(window()->contentItem(), *watched);
    if (now == shown)
        return;
    if (hasBeenSeen())
        known = shown;
    shown = now;
    since.start();
}

bool PressGuard::hasBeenSeen() const { return since.hasExpired(qint64(slowestDoubleClick())); }
