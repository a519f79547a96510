#include "Views/Kit/KeyPressView.h"

void KeyPressView::setModel(KeyCaptureModel *model) {
    recording = model;
    connect(model, &KeyCaptureModel::captureChanged, this, &KeyPressView::takeFocus);
    takeFocus();
    Q_EMIT modelChanged();
}

// While it records, keys that are shortcuts of the window come here first.
bool KeyPressView::event(QEvent *event) {
    if (event->type() != QEvent::ShortcutOverride || !recording || !recording->isCaptureEnabled())
        return QQuickItem::event(event);
    event->accept();
    return true;
}

void KeyPressView::keyPressEvent(QKeyEvent *event) {
    if (recording)
        recording->press(*event);
    event->accept();
}

void KeyPressView::itemChange(ItemChange change, const ItemChangeData &data) {
    QQuickItem::itemChange(change, data);
    if (change == ItemSceneChange)
        takeFocus();
}

void KeyPressView::takeFocus() {
    if (recording && recording->isCaptureEnabled() && window())
        forceActiveFocus();
}
