#pragma once

#include <QKeyEvent>
#include <QObject>
#include <QSet>
#include <QStringList>

// A key combination that the person records by pressing it. Main thread only.
class KeyCaptureModel : public QObject {
    Q_OBJECT
    Q_PROPERTY(QStringList pressedKeys READ pressedKeys NOTIFY keysChanged)
    Q_PROPERTY(QString displayKeysText READ displayKeysText NOTIFY keysChanged)
    Q_PROPERTY(bool isCaptureEnabled READ isCaptureEnabled WRITE setCaptureEnabled NOTIFY captureChanged)

public:
    using QObject::QObject;

    bool isCaptureEnabled() const { return isEnabled; }
    void setCaptureEnabled(bool enabled);

    // Begins a recording, without any keys.
    Q_INVOKABLE void startKeyCapture();
    // Records the key while capture is on: at most five keys, each once. Any key can be recorded, so none of them could
    // end the recording; pressing one a second time does. Modifiers don't: people press and release them while
    // thinking.
    void press(const QKeyEvent &event);
    Q_INVOKABLE void clear();

    // In the order in which they were pressed.
    QStringList pressedKeys() const { return names; }
    // As shortcuts are stored, such as "55+8".
    QString keyCodesText() const;
    // As people read it, such as "CTRL + C".
    QString displayKeysText() const;

Q_SIGNALS:
    void keysChanged();
    void captureChanged();

private:
    bool isEnabled = false;
    QStringList names;
    QList<quint16> keyCodes; // of the keys in `names`
    QSet<quint16> seen;      // every key pressed so far, also those beyond the fifth
};
