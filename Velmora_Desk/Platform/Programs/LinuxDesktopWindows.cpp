/*
 * Acts on the front window and the desktop by sending requests to the X11 window manager, and
 * takes screenshots. An empty result means that the request was made, not that it was fulfilled.
 * Screenshots are posted to the main queue, since the clipboard object belongs to that thread.
 */
#include "Platform/Programs/LinuxDesktop.h"
#include "Platform/Windows/Compositor.h"
#include "Platform/Windows/ScreenAreas.h"
#include "Platform/Windows/Screenshot.h"

namespace {

const QString noWindow = "no window is in front";

constexpr quint32 asThePerson = 2; // window managers follow a person more readily than a program

enum StateChange : quint32 { Remove, Add, Toggle };

} // namespace

QString LinuxDesktop::showDesktop() {
    // A missing property counts as 0, so the desktop is then shown.
    const bool isShown = x11.numbers(x11.root(), "_NET_SHOWING_DESKTOP").value(0);
    x11.askWindowManager("_NET_SHOWING_DESKTOP", x11.root(), {!isShown});
    return {};
}

QString LinuxDesktop::minimizeFrontWindow() {
    constexpr quint32 iconic = 3;
    const xcb_window_t window = x11.frontWindow();
    if (!window)
        return noWindow;
    x11.askWindowManager("WM_CHANGE_STATE", window, {iconic});
    return {};
}

QString LinuxDesktop::toggleFullScreen() {
    const xcb_window_t window = x11.frontWindow();
    if (!window)
        return noWindow;
    // The message has room for two states; 0 says that there is no second.
    x11.askWindowManager("_NET_WM_STATE", window, {Toggle, x11.atom("_NET_WM_STATE_FULLSCREEN"), 0, asThePerson});
    return {};
}

QString LinuxDesktop::snapFrontWindow(bool right) {
    const xcb_window_t window = x11.frontWindow();
    const auto geometry = x11.answer(xcb_get_geometry_reply, xcb_get_geometry(x11, window));
    if (!window || !geometry)
        return noWindow;
    // The geometry's own position is relative to the parent, often the window manager's frame, so
    // the window's origin is translated to the root.
    const auto corner =
        x11.answer(xcb_translate_coordinates_reply, xcb_translate_coordinates(x11, window, x11.root(), 0, 0));
    const QRect shown(corner ? corner->dst_x : 0, corner ? corner->dst_y : 0, geometry->width, geometry->height);

    QRect area = x11.displays().first();
    for (const QRect &display : x11.displays()) {
        if (display.contains(shown.center()))
            area = display;
    }
    area = withoutPanels(x11, area);
    // On an area 1920 wide at 0, the left half begins at 0 and the right one at 960.
    area.setWidth(area.width() / 2);
    if (right)
        area.translate(area.width(), 0);

    const auto edges = [&](const char *property) {
        QList<quint32> widths = x11.numbers(window, property); // left, right, top, bottom
        // A missing property becomes four zeros, so no margin. QMargins wants left, top, right,
        // bottom, hence the swapped indexes.
        widths.resize(4);
        return QMargins(int(widths[0]), int(widths[2]), int(widths[1]), int(widths[3]));
    };
    area += edges("_GTK_FRAME_EXTENTS"); // a shadow that the window draws itself, around what counts as its frame
    // The request takes the size without the frame: 960x1080 with borders of 1 and a title of 30
    // becomes 958x1049.
    const QSize size = (area - edges("_NET_FRAME_EXTENTS")).size();
    constexpr quint32 northWest = 1, allFour = 0xf << 8;
    // Comes first, as a window manager may refuse to move or resize a maximized window.
    x11.askWindowManager(
        "_NET_WM_STATE", window,
        {Remove, x11.atom("_NET_WM_STATE_MAXIMIZED_VERT"), x11.atom("_NET_WM_STATE_MAXIMIZED_HORZ"), asThePerson});
    // The flags combine gravity, the four values present and the source: 0x2f01. A shadow can make
    // x negative; the cast keeps its bits.
    x11.askWindowManager("_NET_MOVERESIZE_WINDOW", window,
                         {northWest | allFour | asThePerson << 12, quint32(area.x()), quint32(area.y()),
                          quint32(size.width()), quint32(size.height())});
    return {};
}

QString LinuxDesktop::takeScreenshot(bool ofArea, bool toClipboard) {
    main.post([this, ofArea, toClipboard] {
        if (isWaylandSession()) {
            // Made on first need and kept, as it has to go on holding the picture.
            if (toClipboard && !clipboard)
                clipboard = WaylandClipboard::create();
            requestScreenshot(ofArea, toClipboard, clipboard.get());
        } else if (ofArea) {
            new ScreenshotArea(toClipboard);
        } else {
            keepScreenshot(grabScreen(), toClipboard);
        }
    });
    return {};
}
