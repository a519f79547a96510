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

QRect placeOf(const X11Connection &x11, xcb_window_t window) {
    const auto size = x11.answer(xcb_get_geometry_reply, xcb_get_geometry(x11, window));
    const auto corner =
        x11.answer(xcb_translate_coordinates_reply, xcb_translate_coordinates(x11, window, x11.root(), 0, 0));
    return size && corner ? QRect(corner->dst_x, corner->dst_y, size->width, size->height) : QRect();
}

// What a window takes from the others if it is a panel, which keeps a strip free. That reaches to the edge of the whole
// desktop, over all displays between: only where the panel itself lies, something is lost.
QRect takenBy(const X11Connection &x11, xcb_window_t window, QSize desktop) {
    for (const QRect &strip : stripsOf(x11.numbers(window, "_NET_WM_STRUT_PARTIAL"), desktop)) {
        if (strip.isEmpty())
            continue;
        const QRect panel = placeOf(x11, window);
        return panel.intersects(strip) ? panel & strip : panel; // LXQt's may name a strip where it doesn't lie
    }
    return {};
}

// The areas that the desktop tells in a property: left, top, width and height of each.
QList<QRect> areasIn(const X11Connection &x11, const QByteArray &property) {
    const QList<quint32> numbers = x11.numbers(x11.root(), property);
    const QList<int> told(numbers.begin(), numbers.end());
    QList<QRect> areas;
    for (qsizetype each = 0; each + 4 <= told.size(); each += 4)
        areas += QRect(told[each], told[each + 1], told[each + 2], told[each + 3]);
    return areas;
}

// The largest part beside the panel.
QRect beside(const QRect &panel, const QRect &area) {
    if (!panel.intersects(area))
        return area;
    QRect left = area, right = area, above = area, below = area;
    left.setRight(panel.left() - 1);
    right.setLeft(panel.right() + 1);
    above.setBottom(panel.top() - 1);
    below.setTop(panel.bottom() + 1);
    const auto sizeOf = [](const QRect &part) { return part.isValid() ? part.width() * part.height() : 0; };
    const QRect largest = std::ranges::max({left, right, above, below}, {}, sizeOf);
    return largest.isValid() ? largest : area;
}

} // namespace

QRect withoutPanels(const X11Connection &x11, QRect display) {
    // Some desktops draw their panels themselves, and tell what these leave free of each display.
    const quint32 workspace = x11.numbers(x11.root(), "_NET_CURRENT_DESKTOP").value(0);
    for (const QRect &area : areasIn(x11, "_GTK_WORKAREAS_D" + QByteArray::number(workspace))) {
        if (display.contains(area))
            return area;
    }
    const QSize desktop = placeOf(x11, x11.root()).size();
    for (const xcb_window_t window : x11.numbers(x11.root(), "_NET_CLIENT_LIST"))
        display = beside(takenBy(x11, window, desktop), display);
    // Others tell only what is free of the whole desktop.
    const QRect free = areasIn(x11, "_NET_WORKAREA").value(workspace);
    return x11.displays().size() == 1 && free.intersects(display) ? free & display : display;
}

QScreen &screenWithPointer() {
    QScreen *screen = QGuiApplication::screenAt(QCursor::pos());
    return screen ? *screen : *QGuiApplication::primaryScreen();
}

ScreenAreas::ScreenAreas() {
    const auto watch = [this](const QScreen *screen) {
        connect(screen, &QScreen::geometryChanged, this, &ScreenAreas::changed);
    };
    std::ranges::for_each(QGuiApplication::screens(), watch);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, watch);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, &ScreenAreas::changed);
    connect(qGuiApp, &QGuiApplication::screenRemoved, this, &ScreenAreas::changed);

    connect(&events, &X11Events::propertyChanged, this,
            [this, panels = events.x11.atom("_NET_WORKAREA")](xcb_atom_t property) {
                if (property == panels)
                    Q_EMIT changed();
            });
    events.followProperties({events.x11.root()});
}

QRect ScreenAreas::freeOn(const QScreen &screen) const {
    // Qt scales the size of a screen, not its place.
    const qreal scale = screen.devicePixelRatio();
    const QPoint corner = screen.geometry().topLeft();
    const QRect free = withoutPanels(events.x11, {corner, screen.geometry().size() * scale});
    return QRect(corner + (free.topLeft() - corner) / scale, free.size() / scale);
}
