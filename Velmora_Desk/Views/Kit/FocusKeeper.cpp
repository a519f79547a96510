#include "Views/Kit/FocusKeeper.h"

#include <QQuickWindow>

#include <algorithm>

namespace {

// Each focus scope has in this property which of its controls had the keyboard last, counted from its first.
constexpr char lastPlace[] = "lastPlaceOfKeyboard";

// The controls in the item that Tab reaches, in Tab's order.
QList<QQuickItem *> controlsIn(QQuickItem *item) {
    QList<QQuickItem *> controls;
    if (!item->isVisible() || !item->isEnabled())
        return controls;
    if (item->activeFocusOnTab())
        controls += item;
    for (QQuickItem *child : item->childItems())
        controls += controlsIn(child);
    return controls;
}

// The control that the item is, or is a mere part of; none when that can't be used.
QQuickItem *controlOf(QQuickItem *item) {
    if (!item->activeFocusOnTab() && !controlsIn(item).isEmpty())
        return nullptr;
    while (item && !item->activeFocusOnTab())
        item = item->parentItem();
    return item && item->isVisible() && item->isEnabled() ? item : nullptr;
}

QQuickItem *successorOf(QQuickItem *lost) {
    for (QQuickItem *scope = lost; scope; scope = scope->parentItem()) {
        if (scope != lost && !scope->isFocusScope())
            continue;
        if (const QList<QQuickItem *> controls = controlsIn(scope); !controls.isEmpty())
            return controls.value(scope->property(lastPlace).toInt(), controls.last());
    }
    return nullptr;
}

void rememberPlaceOf(QQuickItem *control) {
    for (QQuickItem *scope = control->parentItem(); scope; scope = scope->parentItem()) {
        if (scope->isFocusScope())
            scope->setProperty(lastPlace, controlsIn(scope).indexOf(control));
    }
}

// Tab follows the order in which items were made, and a list makes its items as they are scrolled or filtered in.
void orderListsAround(QQuickItem *item) {
    for (; item; item = item->parentItem()) {
        if (!item->inherits("QQuickItemView"))
            continue;
        QList<QQuickItem *> cells = item->property("contentItem").value<QQuickItem *>()->childItems();
        std::ranges::stable_sort(cells, {}, [](const QQuickItem *cell) { return std::pair(cell->y(), cell->x()); });
        for (qsizetype index = 1; index < cells.size(); ++index)
            cells[index]->stackAfter(cells[index - 1]);
    }
}

// Of the controls that stand beside this one, the nearest in that direction.
QQuickItem *neighbourOf(QQuickItem *control, QPointF direction) {
    QQuickItem *nearest = nullptr;
    qreal shortest = qInf();
    for (QQuickItem *item : control->parentItem()->childItems()) {
        const QPointF way =
            item->mapRectToItem(control, item->boundingRect()).center() - control->boundingRect().center();
        const qreal ahead = QPointF::dotProduct(way, direction);
        const qreal length = ahead + 2 * (way - ahead * direction).manhattanLength();
        if (ahead >= 1 && length < shortest && controlOf(item) == item) {
            nearest = item;
            shortest = length;
        }
    }
    return nearest;
}

// How far down the key leads in what is shown a page at a time; beyond its ends for Home and End.
std::optional<qreal> leapOf(int key, qreal page) {
    switch (key) {
    case Qt::Key_Home:
        return -qInf();
    case Qt::Key_End:
        return qInf();
    case Qt::Key_PageUp:
        return -page;
    case Qt::Key_PageDown:
        return page;
    }
    return {};
}

// A list that makes its items as they are scrolled in knows them only by their numbers.
void leapInList(QQuickItem *list, qreal leap) {
    const auto *current = list->property("currentItem").value<QQuickItem *>();
    const qreal cellWidth = list->property("cellWidth").toReal();
    const int inRow = cellWidth > 0 ? int(list->width() / cellWidth) : 1;
    const qreal rows = current ? std::trunc(leap / current->height()) : leap;
    list->setProperty("currentIndex", int(std::clamp<qreal>(list->property("currentIndex").toInt() + rows * inRow, 0,
                                                            list->property("count").toInt() - 1)));
}

// Gives the keyboard to the control in `content` that is nearest to where the leap ends.
void leapAmongControls(QQuickItem *content, QQuickItem *focused, qreal leap) {
    const auto placeOf = [&](QQuickItem *control) { return control->mapToItem(content, QPointF()).y(); };
    const qreal wanted = std::clamp(placeOf(focused) + leap, 0., content->height());
    QList<QQuickItem *> controls = controlsIn(content);
    if (leap > 0)
        std::ranges::reverse(controls);
    const auto nearest = std::ranges::min_element(
        controls, {}, [&](QQuickItem *control) { return std::abs(placeOf(control) - wanted); });
    if (nearest != controls.end())
        (*nearest)->forceActiveFocus(Qt::TabFocusReason);
}

void leapInView(QQuickItem *view, QQuickItem *focused, qreal leap) {
    const qreal end = view->property("contentHeight").toReal() - view->height();
    view->setProperty("contentY", std::clamp(view->property("contentY").toReal() + leap, 0., end));
    if (view->isAncestorOf(focused))
        leapAmongControls(view->property("contentItem").value<QQuickItem *>(), focused, leap);
}

bool canScroll(const QQuickItem *item) {
    return item->inherits("QQuickFlickable") && item->property("contentHeight").toReal() > item->height();
}

// The scroll area in which the keyboard is, or else the first visible one.
QQuickItem *scrollAreaAround(QQuickItem *focused) {
    for (QQuickItem *item = focused; item; item = item->parentItem()) {
        if (canScroll(item))
            return item;
    }
    QList<QQuickItem *> items = {focused};
    for (qsizetype next = 0; next < items.size(); ++next) {
        if (items[next]->isVisible() && canScroll(items[next]))
            return items[next];
        if (items[next]->isVisible())
            items += items[next]->childItems();
    }
    return nullptr;
}

} // namespace

void FocusKeeper::itemChange(ItemChange change, const ItemChangeData &data) {
    QQuickItem::itemChange(change, data);
    if (change != ItemSceneChange || !data.window)
        return;
    data.window->installEventFilter(this);
    connect(data.window, &QQuickWindow::activeFocusItemChanged, this, &FocusKeeper::keepFocus, Qt::QueuedConnection);
}

bool FocusKeeper::eventFilter(QObject *, QEvent *event) {
    if (event->type() == QEvent::MouseButtonPress)
        isWorkedWithKeys = false;
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto &key = *static_cast<QKeyEvent *>(event);
    QQuickItem *focused = window() ? window()->activeFocusItem() : nullptr;
    if (!focused || key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
        return false;
    isWorkedWithKeys = true;
    orderListsAround(focused);
    // From a screen that has the keyboard as a whole, Qt would go to the first control of the window.
    QQuickItem *first = key.key() == Qt::Key_Tab && !controlOf(focused) ? successorOf(focused) : nullptr;
    if (first)
        first->forceActiveFocus(Qt::TabFocusReason);
    return first;
}

bool FocusKeeper::leadOn(int key) {
    static const QHash<int, QPointF> directions = {
        {Qt::Key_Left, {-1, 0}}, {Qt::Key_Right, {1, 0}}, {Qt::Key_Up, {0, -1}}, {Qt::Key_Down, {0, 1}}};
    QQuickItem *focused = window()->activeFocusItem();
    QQuickItem *control = focused ? controlOf(focused) : nullptr;
    if (directions.contains(key)) {
        QQuickItem *next = control ? neighbourOf(control, directions[key]) : nullptr;
        if (next)
            next->forceActiveFocus(Qt::TabFocusReason);
        return next;
    }
    QQuickItem *view = focused ? scrollAreaAround(focused) : nullptr;
    const std::optional<qreal> leap = leapOf(key, view ? view->height() : parentItem()->height());
    if (!leap || (!view && !control))
        return false;
    if (!view)
        leapAmongControls(control->parentItem(), control, *leap);
    else if (view->inherits("QQuickItemView") && view->property("keyNavigationEnabled").toBool())
        leapInList(view, *leap);
    else
        leapInView(view, focused, *leap);
    return true;
}

void FocusKeeper::keepFocus() {
    disconnect(hiding);
    QQuickItem *focused = window() ? window()->activeFocusItem() : nullptr;
    if (!focused || !isWorkedWithKeys)
        return;
    hiding = connect(focused, &QQuickItem::visibleChanged, this, &FocusKeeper::keepFocus, Qt::QueuedConnection);
    if (QQuickItem *control = controlOf(focused)) {
        rememberPlaceOf(control);
        if (focused->inherits("QQuickControl"))
            focused->setProperty("focusReason", Qt::TabFocusReason); // for which it shows its ring
    } else if (QQuickItem *successor = successorOf(focused)) {
        successor->forceActiveFocus(Qt::TabFocusReason);
    }
}
