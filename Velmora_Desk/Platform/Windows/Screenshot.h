#pragma once

#include <QImage>
#include <QRasterWindow>

class WaylandClipboard;

// Main thread only.

// What the display shows on which the pointer is.
QImage grabScreen();

// Puts a screenshot on the clipboard, or among the person's pictures.
void keepScreenshot(const QImage &image, bool toClipboard);

// Has the desktop of a Wayland session take one, since nobody else sees all windows there. It may ask the person first,
// lets them choose the area, and puts the picture among theirs itself.
// `clipboard` is the session's own, if there is one: KWin shows the other only to X11 programs.
void requestScreenshot(bool ofArea, bool toClipboard, WaylandClipboard *clipboard);

// Lets the person mark an area of the display with the mouse, keeps a screenshot of it, and goes away. Any key, or a
// mere click, ends it without one.
class ScreenshotArea : public QRasterWindow {
public:
    explicit ScreenshotArea(bool toClipboard);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void finish();

    const bool toClipboard;
    const QImage image = grabScreen();
    QPoint corner; // at which the marking began
    QRect area;
};
