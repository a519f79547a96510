#pragma once

#include <QImage>
#include <QRasterWindow>

// Main thread only.

// What the display shows on which the pointer is.
QImage grabScreen();

// Puts a screenshot on the clipboard, or among the person's pictures.
void keepScreenshot(const QImage &image, bool toClipboard);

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
