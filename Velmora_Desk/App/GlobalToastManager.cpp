/*
 * Shows one message at a time in a pill in the middle of the primary screen, fading it in and out.
 * show() builds a window for the message and sets a timer; that timer calls hide(), which fades
 * the window out and sets the timer again to destroy it. While the screen is locked, only the
 * latest message is kept, and unlocking shows it. The layout is worked out once, in the window's
 * constructor, and painting uses the result.
 */
#include "App/GlobalToastManager.h"

#include "Platform/Session/SleepAndLock.h"
#include "Platform/Windows/Compositor.h"
#include "Views/Kit/ScreenFont.h"

#include <QGuiApplication>
#include <QPainter>
#include <QPainterPath>
#include <QPropertyAnimation>
#include <QRasterWindow>
#include <QScreen>

namespace {

constexpr Clock::Duration fadeTime = 180ms;
constexpr int pillHeight = 49, margin = 17, widest = 700;

QFont toastFont() {
    QFont font(ScreenFont::family());
    font.setPixelSize(15);
    return font;
}

QPainterPath roundedRect(const QRectF &area) {
    QPainterPath path;
    path.addRoundedRect(area, pillHeight / 2.0, pillHeight / 2.0);
    return path;
}

} // namespace

// Drawn without QML, for which a hidden program has no engine. Where the desktop can blend windows, this one dims the
// whole screen around the message; elsewhere it has the shape of the message.
class ToastWindow : public QRasterWindow {
public:
    explicit ToastWindow(const QString &message) : message(message), fade(this, "opacity") {
        const QScreen *screen = QGuiApplication::primaryScreen();
        const QRect visible = screen->availableGeometry();
        const QFontMetrics metrics(toastFont());
        // At most 700 wide with its margins, and at least 20 from each side of a narrow screen: a
        // width of 1920 leaves 700 - 34 = 666 for the text, one of 600 leaves 560 - 34 = 526.
        const QRect widestText(0, 0, std::min(visible.width() - 40, widest) - 2 * margin,
                               visible.height() - pillHeight);
        const QSize text = metrics.boundingRect(widestText, howToWrap, message).size();
        // One line of text gives the pill its height of 49; more lines add only their own height.
        QRect place(0, 0, text.width() + 2 * margin, text.height() - metrics.height() + pillHeight);
        place.moveCenter(visible.center());

        setFlags(Qt::FramelessWindowHint | Qt::BypassWindowManagerHint | Qt::WindowStaysOnTopHint |
                 Qt::WindowDoesNotAcceptFocus | Qt::WindowTransparentForInput);
        isDimming = canBlendWindows();
        setGeometry(isDimming ? screen->geometry() : place);
        const QRectF area = place.translated(-position());
        // Moved in by half a pixel, so that the outline, one pixel wide, lies on whole pixels
        // inside the area.
        pill = roundedRect(area.adjusted(0.5, 0.5, -0.5, -0.5));
        if (isDimming) {
            QSurfaceFormat format;
            format.setAlphaBufferSize(8);
            setFormat(format);
        } else {
            setMask(QRegion(roundedRect(area).toFillPolygon().toPolygon()));
        }
        fade.setDuration(fadeTime / 1ms);
    }

    void fadeTo(qreal opacity) {
        fade.setStartValue(1 - opacity);
        fade.setEndValue(opacity);
        fade.start();
    }

protected:
    void paintEvent(QPaintEvent *) override {
        QPainter painter(this);
        // Replaces the pixels instead of blending, so that painting again doesn't make the dimming
        // darker.
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        // A window's shape has no soft edge. What it shows around the message belongs to the black outline.
        painter.fillRect(QRect(QPoint(), size()), isDimming ? QColor(0, 0, 0, 41) : Qt::black);
        painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setBrush(Qt::white);
        painter.drawPath(pill);
        painter.setFont(toastFont());
        // Leaves the text one pixel more than was measured, so that it wraps the same way: for a
        // text of 200 the pill is 233 wide, and 233 - 32 = 201.
        painter.drawText(pill.boundingRect().adjusted(margin - 1, 0, 1 - margin, 0), Qt::AlignCenter | howToWrap,
                         message);
    }

private:
    static constexpr int howToWrap = Qt::TextWordWrap;

    const QString message;
    QPainterPath pill;
    bool isDimming;
    QPropertyAnimation fade;
};

GlobalToastManager::GlobalToastManager(Clock &clock, Queue &main, const SleepAndLock &screen)
    : clock(clock), main(main), screen(screen) {
    QObject::connect(&screen, &SleepAndLock::changed, &whileAlive, [this](bool isSleepingOrLocked) {
        // Emptied before it runs, so that the message is shown once, and a job that finds the
        // screen locked again can store itself anew.
        if (!isSleepingOrLocked)
            std::exchange(next, [] {})();
    });
}

GlobalToastManager::~GlobalToastManager() = default;

void GlobalToastManager::show(const QString &message, Clock::Duration time) {
    if (message.isEmpty() || !QGuiApplication::primaryScreen())
        return;
    if (screen.isLocked()) {
        next = [=, this] { show(message, time); };
        return;
    }
    window = std::make_unique<ToastWindow>(message);
    window->fadeTo(1);
    window->show();
    end = clock.after(time, main, [this] { hide(); });
}

void GlobalToastManager::hide() {
    window->fadeTo(0);
    end = clock.after(fadeTime, main, [this] { window.reset(); });
}
