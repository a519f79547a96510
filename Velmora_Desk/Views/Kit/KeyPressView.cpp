#include "Views/Kit/KeyPressView.h"

#include "Platform/Input/KeyPress.h"

#include <QQuickWindow>

void KeyPressView::setModel(KeyCaptureModel *model) {
    recording = model;
    connect(model, &KeyCaptureModel::captureChanged, this, &KeyPressView::takeFocus);
    takeFocus();
    Q_EMIT modelChanged();
}

// While it records, keys that are shortcuts of the window come here first.
bool KeyPressView::event(QEvent *event) {
    if (event->type() != QEvent::ShortcutOverride || !swallows(*static_cast<QKeyEvent *>(event)))
        return QQuickItem::event(event);
    event->accept();
    return true;
}

void KeyPressView::keyPressEvent(QKeyEvent *event) {
    event->setAccepted(swallows(*event));
    if (recording)
        recording->press(*event);
}

// A button around this would take the release of Space for a click.
void KeyPressView::keyReleaseEvent(QKeyEvent *event) {
    event->accept();
    if (!swallows(*event))
        parentItem()->forceActiveFocus(Qt::TabFocusReason);
}

void KeyPressView::focusInEvent(QFocusEvent *) { grabKeyboard(isRecording()); }

// Another window takes the keyboard only for a while.
void KeyPressView::focusOutEvent(QFocusEvent *event) {
    grabKeyboard(false);
    if (event->reason() != Qt::ActiveWindowFocusReason)
        endRecording();
}

void KeyPressView::itemChange(ItemChange change, const ItemChangeData &data) {
    QQuickItem::itemChange(change, data);
    if (change == ItemSceneChange)
        takeFocus();
    else if (change == ItemVisibleHasChanged && !data.boolValue)
        endRecording();
}

void KeyPressView::takeFocus() {
    if (isRecording() && window())
        forceActiveFocus();
    grabKeyboard(isRecording() && hasActiveFocus());
}

void KeyPressView::grabKeyboard(bool wanted) {
    if (window() && std::exchange(hasGrabbed, wanted) != wanted)
        setKeyboardGrabbed(*window(), wanted);
}

void KeyPressView::endRecording() {
    if (recording)
        recording->setCaptureEnabled(false);
}
