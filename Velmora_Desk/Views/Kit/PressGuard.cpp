#include "Views/Kit/PressGuard.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <QStyleHints>

#include <algorithm>

namespace {

constexpr qreal slip = 20; // of a hand that clicks twice in haste

// In milliseconds: half a second, unless the person's desktop allows more.
qreal slowestDoubleClick() { return std::max(500, QGuiApplication::styleHints()->mouseDoubleClickInterval()); }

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

// The others, such as fields, need the whole of each press.
bool isForClicks(const QObject *taker) {
    return (taker->inherits("QQuickAbstractButton") || taker->inherits("QQuickMouseArea")) &&
           !taker->property("takesEachClick").toBool();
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
    connect(data.window, &QQuickWindow::frameSwapped, this, &PressGuard::look);
}

bool PressGuard::eventFilter(QObject *, QEvent *event) {
    if (!event->isPointerEvent() || !window())
        return false;
    auto &input = static_cast<QPointerEvent &>(*event);
    const qreal time = timeOf(input);
    pointer = input.points().first().position();
    const bool isScrolling = event->type() == QEvent::Wheel;
    if (watched && (isScrolling || (pointer - *watched).manhattanLength() > slip))
        watched.reset();
    if (isScrolling)
        return false;
    if (input.isBeginEvent())
        press = judge(time);
    if (!input.isEndEvent())
        return press == Press::stray;

    // Until here it could have become a drag.
    const QEventPoint &point = input.points().first();
    const QObject *taker = input.exclusiveGrabber(point);
    if (press == Press::repeated && taker && isForClicks(taker))
        input.setExclusiveGrabber(point, nullptr);
    return std::exchange(press, Press::aimed) == Press::stray;
}

// When it was made, by our own clock: a busy program comes to it much later. Two clocks never run quite alike, and some
// tools that work the pointer tell no time.
qreal PressGuard::timeOf(const QPointerEvent &event) {
    const auto now = qreal(clock.elapsed());
    const quint64 passed = event.timestamp() - std::exchange(lastStamp, event.timestamp());
    return lastTime = lastStamp == 0 ? now : std::min(now, lastTime + 1.001 * qreal(passed));
}

PressGuard::Press PressGuard::judge(qreal time) {
    if (watched) {
        const QQuickItem *now = takerAt(window()->contentItem(), *watched);
        const bool hasBeenSeen = now == shown && since && time - *since >= slowestDoubleClick();
        if (now != known && !hasBeenSeen)
            return Press::stray;
        const bool isSoon = lastPress && time - *lastPress < slowestDoubleClick();
        if (isSoon && takerAt(window()->contentItem(), pointer) == known)
            return Press::repeated;
    }
    watch();
    lastPress = time;
    return Press::aimed;
}

void PressGuard::watch() {
    watched = pointer;
    known = shown = takerAt(window()->contentItem(), pointer);
    lastPress.reset();
}

// After each picture.
void PressGuard::look() {
    if (!watched || !window())
        return;
    QQuickItem *now = takerAt(window()->contentItem(), *watched);
    const auto time = qreal(clock.elapsed());
    if (now == shown) {
        since = since.value_or(time);
        return;
    }
    if (since && time - *since >= slowestDoubleClick())
        known = shown;
    shown = now;
    since.reset();
    window()->update(); // the picture that was just drawn may have been begun before that was there
}
