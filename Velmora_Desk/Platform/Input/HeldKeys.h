#pragma once

#include <QAbstractNativeEventFilter>

// Lets Qt know each key that is only held: the display tells of it as if it went up and down again in the same moment,
// and Qt takes it for pressed anew when it reads the first half alone. Works while it exists.
class HeldKeys : private QAbstractNativeEventFilter {
public:
    HeldKeys();

private:
    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *) override;
};
