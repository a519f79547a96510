#pragma once

#include "Platform/X11Connection.h"

class QScreen;

// Where the person is working.
QScreen &screenWithPointer();

// What the desktop's panels leave free of a display, in pixels of the desktop.
QRect withoutPanels(const X11Connection &x11, QRect display);

// The same for each screen. What Qt knows of it is that of the screens before, when one has come.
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
    const X11Events events;
};
