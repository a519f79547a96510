#include "Platform/Windows/ScreenAreas.h"

#include <QCursor>
#include <QGuiApplication>
#include <QScreen>

#include <algorithm>

namespace {

// What a window keeps free along the edges of the whole desktop, by its _NET_WM_STRUT_PARTIAL.
QList<QRect> stripsOf(const QList<quint32> &strut, QSize desktop) {
    if (strut.size() != 12)
        return {};
    const auto [width, height] = std::pair(desktop.width(), desktop.height());
    const auto strip = [](int left, int top, int right, int bottom) {
        return QRect(QPoint(left, top), QPoint(right, bottom) - QPoint(1, 1));
    };
    const QList<int> at(strut.begin(), strut.end());
    return {strip(0, at[4], at[0], at[5] + 1), strip(width - at[1], at[6], width, at[7] + 1),
            strip(at[8], 0, at[9] + 1, at[2]), strip(at[10], height - at[3], at[11] + 1, height)};
}

// The largest part beside the strip. One that leaves nothing is meant for another screen, behind this one.
QRect beside(const QRect &strip, const QRect &area) {
    if (!strip.intersects(area))
        return area;
    QRect left = area, right = area, above = area, below = area;
    left.setRight(strip.left() - 1);
    right.setLeft(strip.right() + 1);
    above.setBottom(strip.top() - 1);
    below.setTop(strip.bottom() + 1);
    const auto sizeOf = [](const QRect &part) { return part.isValid() ? part.width() * part.height() : 0; };
    const QRect largest = std::ranges::max({left, right, above, below}, {}, sizeOf);
    return largest.isValid() ? largest : area;
}

} // namespace

QScreen &screenWithPointer() {
    QScreen *screen = QGuiApplication::screenAt(QCursor::pos());
    return screen ? *screen : *QGuiApplication::primaryScreen();
}

ScreenAreas::ScreenAreas() {
    for (const QScreen *screen : QGuiApplication::screens())
        watch(screen);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, &ScreenAreas::watch);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, &ScreenAreas::changed);
    connect(qGuiApp, &QGuiApplication::screenRemoved, this, &ScreenAreas::changed);

    connect(&events, &X11Events::propertyChanged, this,
            [this, panels = events.x11.atom("_NET_WORKAREA")](xcb_atom_t property) {
                if (property == panels)
                    Q_EMIT changed();
            });
    events.followProperties({events.x11.root()});
}

void ScreenAreas::watch(const QScreen *screen) {
    connect(screen, &QScreen::geometryChanged, this, &ScreenAreas::changed);
    connect(screen, &QScreen::availableGeometryChanged, this, &ScreenAreas::changed);
}

QRect ScreenAreas::freeOn(const QScreen &screen) const {
    // Qt scales the size of a screen, not its place.
    const qreal scale = screen.devicePixelRatio();
    const QPoint corner = screen.geometry().topLeft();
    const QRect free = withoutPanels({corner, screen.geometry().size() * scale});
    return QRect(corner + (free.topLeft() - corner) / scale, free.size() / scale) & screen.availableGeometry();
}

// In the desktop's pixels.
QRect ScreenAreas::withoutPanels(QRect display) const {
    const X11Connection &x11 = events.x11;
    // Some desktops draw their panels themselves, and tell what these leave free of each screen.
    const quint32 workspace = x11.numbers(x11.root(), "_NET_CURRENT_DESKTOP").value(0);
    const QList<quint32> told = x11.numbers(x11.root(), "_GTK_WORKAREAS_D" + QByteArray::number(workspace));
    for (qsizetype each = 0; each + 4 <= told.size(); each += 4) {
        const QRect area(int(told[each]), int(told[each + 1]), int(told[each + 2]), int(told[each + 3]));
        if (display.contains(area))
            return area;
    }
    const auto desktop = x11.answer(xcb_get_geometry_reply, xcb_get_geometry(x11, x11.root()));
    if (!desktop)
        return display;
    for (const xcb_window_t window : x11.numbers(x11.root(), "_NET_CLIENT_LIST"))
        for (const QRect &strip :
             stripsOf(x11.numbers(window, "_NET_WM_STRUT_PARTIAL"), {desktop->width, desktop->height}))
            display = beside(strip, display);
    return display;
}
