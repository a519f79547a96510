#pragma once

#include "Platform/X11Connection.h"

class QScreen;

// Where the person is working.
QScreen &screenWithPointer();

// What the desktop's panels leave free of each screen. Qt takes the desktop's word for it, which counts only for a
// single screen, and in Xfce not even there once that has been resized.
class ScreenAreas : public QObject {
    Q_OBJECT

public:
    ScreenAreas();

    QRect freeOn(const QScreen &screen) const;
    // Whether a mouse button is down, anywhere: perhaps the person is dragging a window.
    bool isButtonHeld() const { return events.x11.isButtonHeld(); }

Q_SIGNALS:
    // A screen or a panel has come, gone, or taken another place or size.
    void changed();

private:
    void watch(const QScreen *screen);
    QRect withoutPanels(QRect display) const;

    const X11Events events;
};
