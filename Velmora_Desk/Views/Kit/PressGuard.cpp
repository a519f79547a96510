#include "Views/Kit/PressGuard.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QQuickWindow>
#include <QStyleHints>

#include <algorithm>

namespace {

constexpr qreal slip = 20; // of a hand that clicks twice in haste

// Those that work controls.
constexpr int actingKeys[] = {Qt::Key_Space, Qt::Key_Return, Qt::Key_Enter, Qt::Key_Delete};

// In milliseconds: half a second, unless the person's desktop allows more. Until then, too, a hand may be on its way to
// what was there before.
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

bool takesEachClick(const QObject *taker) { return taker->property("takesEachClick").toBool(); }

// The others, such as fields, need the whole of each press.
bool isForClicks(const QObject *taker) {
    return (taker->inherits("QQuickAbstractButton") || taker->inherits("QQuickMouseArea")) && !takesEachClick(taker);
}

} // namespace

PressGuard::PressGuard() {
    clock.start();
    rest.setSingleShot(true);
    connect(&rest, &QTimer::timeout, this, [this] { setWriting(false); });
    // Also what an input method writes, of which no key tells.
    connect(QGuiApplication::inputMethod(), &QInputMethod::cursorRectangleChanged, this, &PressGuard::followKeyboard);
}

bool PressGuard::Target::is(const QQuickItem *now) const {
    return now == item || (now && takesEachClick(now) && !text.isEmpty() && now->property("text") == text);
}

void PressGuard::holdBack(QQuickItem *dialog) {
    unasked = dialog;
    unaskedSince.reset();
}

void PressGuard::itemChange(ItemChange change, const ItemChangeData &data) {
    QQuickItem::itemChange(change, data);
    if (change != ItemSceneChange || !data.window)
        return;
    data.window->installEventFilter(this);
    connect(data.window, &QQuickWindow::frameSwapped, this, &PressGuard::look);
    connect(data.window, &QQuickWindow::activeFocusItemChanged, this, &PressGuard::followKeyboard);
}

bool PressGuard::eventFilter(QObject *, QEvent *event) {
    if (!event->isInputEvent() || !window())
        return false;
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
    if (!isKey && !event->isPointerEvent())
        return false;
    if (isKey || !static_cast<const QPointerEvent &>(*event).isUpdateEvent()) {
        if (rest.isActive())
            rest.start();
        isAtWork = true;
        QMetaObject::invokeMethod(
            this, [this] { isAtWork = false; }, Qt::QueuedConnection);
    }
    if (isKey)
        return isStray(static_cast<const QKeyEvent &>(*event));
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
qreal PressGuard::timeOf(const QInputEvent &event) {
    const auto now = qreal(clock.elapsed());
    const quint64 passed = event.timestamp() - std::exchange(lastStamp, event.timestamp());
    return lastTime = lastStamp == 0 ? now : std::min(now, lastTime + 1.001 * qreal(passed));
}

bool PressGuard::isUnseen(const QQuickItem *taker, qreal time) const {
    return unasked && taker && unasked->isAncestorOf(taker) &&
           (!unaskedSince || time - *unaskedSince < slowestDoubleClick());
}

bool PressGuard::isStray(const QKeyEvent &key) {
    QQuickItem *focused = window()->activeFocusItem();
    if (!focused || key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
        return false;
    const bool isActing = std::ranges::count(actingKeys, key.key()) > 0;
    const bool isReturn = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    const bool isTyping =
        focused->flags() & ItemAcceptsInputMethod && !(isReturn && focused->inherits("QQuickTextInput"));
    if (key.isAutoRepeat())
        return isActing && !isTyping;
    if (key.type() == QEvent::KeyRelease)
        return false;
    const qreal time = timeOf(key);
    if (((isActing && !isTyping) || key.key() == Qt::Key_Escape) && isUnseen(focused, time))
        return true;
    const bool isSoon = key.key() == lastKey && time - lastKeyTime < slowestDoubleClick();
    const bool isForEach = lastFocus.is(focused) && (isTyping || takesEachClick(focused));
    if (isActing && isSoon && !isForEach)
        return true;
    lastKey = key.key();
    lastKeyTime = time;
    lastFocus = Target(focused);
    return false;
}

PressGuard::Press PressGuard::judge(qreal time) {
    if (isUnseen(takerAt(window()->contentItem(), pointer), time))
        return Press::stray;
    if (watched) {
        const QQuickItem *now = takerAt(window()->contentItem(), *watched);
        const bool hasBeenSeen = now == shown.item && since && time - *since >= slowestDoubleClick();
        if (!known.is(now) && !hasBeenSeen)
            return Press::stray;
        const bool isSoon = lastPress && time - *lastPress < slowestDoubleClick();
        if (isSoon && known.is(takerAt(window()->contentItem(), pointer)))
            return Press::repeated;
    }
    watch();
    lastPress = time;
    return Press::aimed;
}

void PressGuard::watch() {
    watched = pointer;
    known = shown = Target(takerAt(window()->contentItem(), pointer));
    lastPress.reset();
}

void PressGuard::followKeyboard() {
    // Whoever goes to another window comes back to write on.
    if (!window() || !window()->isActive())
        return;
    const QQuickItem *focused = window()->activeFocusItem();
    const bool isInText = focused && (focused->flags() & ItemAcceptsInputMethod || focused->inherits("KeyPressView"));
    if (isInText)
        setWriting(true);
    if (isWriting)
        rest.start(isInText ? longestThought : int(slowestDoubleClick()));
}

void PressGuard::setWriting(bool now) {
    if (std::exchange(isWriting, now) != now)
        Q_EMIT isWritingChanged();
}

// After each picture.
void PressGuard::look() {
    const auto time = qreal(clock.elapsed());
    if (unasked && !unaskedSince)
        unaskedSince = time;
    if (!watched || !window())
        return;
    QQuickItem *now = takerAt(window()->contentItem(), *watched);
    if (now == shown.item) {
        since = since.value_or(time);
        return;
    }
    if (since && time - *since >= slowestDoubleClick())
        known = shown;
    shown = Target(now);
    since.reset();
    window()->update(); // the picture that was just drawn may have been begun before that was there
}
