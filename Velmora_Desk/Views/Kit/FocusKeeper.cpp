#include "Views/Kit/FocusKeeper.h"

#include <QQuickWindow>

#include <algorithm>

namespace {

// Each focus scope has in this property which of its controls had the keyboard last, counted from its first.
constexpr char lastPlace[] = "lastPlaceOfKeyboard";

// Held, they act once: else they would go on to whatever gets the keyboard next.
constexpr int actingKeys[] = {Qt::Key_Space, Qt::Key_Return, Qt::Key_Enter, Qt::Key_Delete};

// What Tab reaches in the item, in that order.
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
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease)
        return false;
    const auto &key = *static_cast<QKeyEvent *>(event);
    QQuickItem *focused = window() ? window()->activeFocusItem() : nullptr;
    if (!focused || key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
        return false;
    if (event->type() == QEvent::KeyPress) {
        isWorkedWithKeys = true;
        orderListsAround(focused);
    }
    const bool isTyping = focused->flags() & ItemAcceptsInputMethod;
    return key.isAutoRepeat() && !isTyping && std::ranges::count(actingKeys, key.key()) > 0;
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
