#pragma once

#include "Input/KeyCaptureModel.h"

#include <QQuickItem>

// An invisible item that takes the keyboard while a key combination is being recorded, and records what is pressed.
class KeyPressView : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(KeyCaptureModel *model READ model WRITE setModel NOTIFY modelChanged REQUIRED)

public:
    KeyCaptureModel *model() const { return recording; }
    void setModel(KeyCaptureModel *model);

Q_SIGNALS:
    void modelChanged();

protected:
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;

private:
    void takeFocus();

    QPointer<KeyCaptureModel> recording;
};
