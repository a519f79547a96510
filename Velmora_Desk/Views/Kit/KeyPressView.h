#pragma once

#include "Input/KeyCaptureModel.h"

#include <QQuickItem>

// An invisible item that takes the keyboard while a key combination is being recorded, and records what is pressed.
// No key acts in the window or on the desktop meanwhile. The recording also ends when the keyboard is given to
// something else, and when this is hidden or gone. Once the key that has ended it is let go, the keyboard goes to the
// parent.
class KeyPressView : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(KeyCaptureModel *model READ model WRITE setModel NOTIFY modelChanged REQUIRED)

public:
    ~KeyPressView() override { endRecording(); }

    KeyCaptureModel *model() const { return recording; }
    void setModel(KeyCaptureModel *model);

Q_SIGNALS:
    void modelChanged();

protected:
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;

private:
    bool isRecording() const { return recording && recording->isCaptureEnabled(); }
    // The key that has ended the recording may still be held.
    bool swallows(const QKeyEvent &event) const { return isRecording() || event.isAutoRepeat(); }
    void takeFocus();
    void grabKeyboard(bool wanted);
    void endRecording();

    QPointer<KeyCaptureModel> recording;
    bool hasGrabbed = false;
};
