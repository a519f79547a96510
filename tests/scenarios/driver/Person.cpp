/*
 * Does what a person at the screen does: finds controls through a screen reader, moves and presses
 * the pointer through XTEST, and types with xdotool. Nearly everything waits through `eventually`,
 * which repeats a look until it succeeds or time runs out. Pointer actions on a control first
 * bring the window to the front, then wait until the control stands still, and only then move
 * there. After pointer and key input, `letProgramFollow` waits for the X server and the program,
 * so that the next step meets a program that has caught up. `pointer` remembers the place last
 * sent and is never read back from the server.
 */
#include "scenarios/driver/Person.h"

#include "device/VirtualDevice.h"
#include "Platform/X11Connection.h"
#include "scenarios/driver/ScreenReader.h"

#include <QImage>
#include <QProcess>

#include <xcb/randr.h>
#include <xcb/xtest.h>

using namespace std::chrono_literals;
using SteadyClock = std::chrono::steady_clock;

namespace {

constexpr auto windowTitle = "Quelbrin Keyboard";
constexpr auto betweenLooks = 40ms, betweenMoves = 16ms;
// The first look counts as 1, so 20 looks have 19 pauses of 40 ms between them, at least 760 ms.
constexpr int looksAtRest = 20; // longer than it takes until a dialog that has opened by itself takes a press
enum Button { left = 1, wheelUp = 4, wheelDown = 5 };

// For an area of 200 by 40 at (100, 50), `at(0.9, 0.5)` gives (280, 70). Parts beyond 0 and 1 give
// a point outside the area.
QPoint placeIn(const QRect &area, const Control &control) {
    return area.topLeft() + QPointF(area.width() * control.place.x(), area.height() * control.place.y()).toPoint();
}

} // namespace

bool eventually(const std::function<bool()> &condition) {
    // After a failure most further steps fail, too: they are given less time.
    const auto end = SteadyClock::now() + (testing::Test::HasFailure() ? 2s : patience);
    // The condition is tried at least once, and again after the last pause before time is called.
    // A look that takes long is not interrupted, so the whole can last longer than the limit.
    while (!condition()) {
        if (SteadyClock::now() > end)
            return false;
        // Sleeps in short pieces and handles Qt events in between, as objects living in the test's
        // own thread would otherwise stand still while it waits.
        for (const auto next = SteadyClock::now() + betweenLooks; SteadyClock::now() < next;) {
            QCoreApplication::processEvents();
            std::this_thread::sleep_for(4ms);
        }
    }
    return true;
}

Person::Person() : x11(std::make_unique<X11Connection>()) {}

Person::~Person() = default;

testing::AssertionResult Person::sees(const Control &control) {
    return eventually([&] { return !reader().find(control).isEmpty(); }) ? testing::AssertionSuccess()
                                                                         : failure(control, "is not shown so");
}

testing::AssertionResult Person::seesNo(const Control &control) {
    // One look can miss what is there, while the window changes under it.
    int looks = 0;
    const auto isGone = [&] {
        // Two empty looks in a row are needed: empty, shown, empty, empty counts 1, 0, 1, 2.
        looks = reader().find(control).isEmpty() ? looks + 1 : 0;
        return looks == 2;
    };
    return eventually(isGone) ? testing::AssertionSuccess() : failure(control, "is still shown");
}

testing::AssertionResult Person::reads(const Control &field, const QString &text) {
    QString found;
    const auto holdsText = [&] {
        const auto elements = reader().find(field);
        // More than one match counts as not found. The text is stored even when it differs, so
        // that the failure can quote what was there last.
        return elements.size() == 1 && (found = reader().textOf(elements[0])) == text;
    };
    return eventually(holdsText) ? testing::AssertionSuccess() : failure(field, qUtf8Printable("holds: " + found));
}

// Returns where the one control of this name has come to rest. Otherwise it records a failure and
// returns an invalid area, which callers must check before they use it.
QRect Person::areaOf(const Control &control) {
    QList<ScreenReader::Element> found;
    QRect area;
    int looks = 0;
    const auto standsStill = [&] {
        // To look through the whole window takes long: only the first and the last time.
        const bool isBetween = looks > 0 && looks < looksAtRest - 1;
        if (!isBetween)
            found = reader().find(control);
        const QRect now = found.size() != 1 ? QRect() : isBetween ? reader().areaOf(found[0]) : found[0].area;
        // Keeps the newest area and compares it with the former one. A moved control starts again
        // at 1, and one that is missing, or there twice, at 0, which also forces a full search on
        // the next look.
        looks = !now.isValid() ? 0 : std::exchange(area, now) == now ? looks + 1 : 1;
        return looks >= looksAtRest;
    };
    if (eventually(standsStill))
        return area;
    // The reason comes from the last full search: none, several, or a single one that kept moving.
    ADD_FAILURE() << failure(control, found.isEmpty()    ? "is not shown"
                                      : found.size() > 1 ? "is shown more than once"
                                                         : "doesn't stand still")
                         .message();
    return {};
}

void Person::hover(const Control &control) { moveTo(control); }

void Person::click(const Control &control) {
    // Without a place there is no press, as it would hit whatever lies under the pointer.
    if (moveTo(control))
        button(left, {true, false});
}

void Person::doubleClick(const Control &control) {
    if (moveTo(control))
        button(left, {true, false, true, false});
}

void Person::scroll(const Control &over, int notches) {
    // X has no scroll events of its own here: each notch is a press and release of button 4 or 5,
    // and positive numbers scroll down.
    if (!moveTo(over))
        return;
    for (int notch = 0; notch < std::abs(notches); ++notch)
        button(notches > 0 ? wheelDown : wheelUp, {true, false});
}

void Person::drag(const Control &from, const Control &to, std::chrono::milliseconds time) {
    if (!moveTo(from))
        return;
    // A drag begins some way from the press: towards the target, where that is known, as a slider wants it.
    const auto targets = reader().find(to);
    // An unknown or ambiguous target gives the direction (1, 1), so the drag begins towards the
    // lower right.
    const QPoint way = targets.size() == 1 ? placeIn(targets[0].area, to) - pointer : QPoint(1, 1);
    button(left, {true});
    // Scales the way to a length of about 20, counted as width plus height: (300, 100) becomes
    // (15, 5). The `max` keeps a way of zero from dividing by zero.
    glide(pointer + way * 20.0 / std::max(way.manhattanLength(), 1), 4);
    // Searched again after the press, since a drag may move the target or make it appear. At 16 ms
    // a move, 480 ms make 30 steps, and there are at least 2.
    if (const QRect target = areaOf(to); target.isValid())
        glide(placeIn(target, to), std::max<qint64>(time / betweenMoves, 2));
    // Released even if the target was not found, or the button would stay down for later steps.
    button(left, {false});
}

void Person::clickAt(QPoint place) {
    move(place);
    button(left, {true, false});
}

// `atEnd` runs while the button is still held at the target, so it can look at what shows only
// during a drag.
void Person::dragAt(QPoint from, QPoint to, const std::function<void()> &atEnd) {
    move(from);
    button(left, {true});
    glide(to, 8);
    atEnd();
    button(left, {false});
}

void Person::type(const QString &text) {
    // The "--" lets a text begin with a dash without being taken for an option.
    if (bringToFront())
        QProcess::execute("xdotool", {"type", "--", text});
    letProgramFollow();
}

void Person::type(const Control &field, const QString &text) {
    click(field);
    // Empties the field first, so that the text replaces what was there.
    press("ctrl+a BackSpace");
    type(text);
}

void Person::press(const QString &keys) {
    // Spaces separate keys pressed one after the other, and a plus joins those held together:
    // "ctrl+a BackSpace" is two strokes.
    if (bringToFront())
        QProcess::execute("xdotool", QStringList("key") + keys.split(' '));
    letProgramFollow();
}

void Person::closeWindow() {
    // With -F the title has to match exactly; otherwise a window that merely contains it could be
    // closed.
    if (bringToFront())
        QProcess::execute("wmctrl", {"-F", "-c", windowTitle});
}

void Person::resizeDisplay(QSize size) {
    const auto display =
        x11->answer(xcb_randr_get_screen_resources_reply, xcb_randr_get_screen_resources(*x11, x11->root()));
    const xcb_randr_output_t output = *xcb_randr_get_screen_resources_outputs(display.get());
    const QByteArray name = QByteArray::number(size.width());
    xcb_randr_mode_info_t mode{
        .width = quint16(size.width()), .height = quint16(size.height()), .name_len = quint16(name.size())};
    const auto created = x11->answer(xcb_randr_create_mode_reply,
                                     xcb_randr_create_mode(*x11, x11->root(), mode, name.size(), name.data()));
    // The mode has to belong to the output before the CRTC can use it.
    xcb_randr_add_output_mode(*x11, output, created->mode);
    x11->answer(xcb_randr_set_crtc_config_reply,
                xcb_randr_set_crtc_config(*x11, *xcb_randr_get_screen_resources_crtcs(display.get()), XCB_CURRENT_TIME,
                                          XCB_CURRENT_TIME, 0, 0, created->mode, XCB_RANDR_ROTATION_ROTATE_0, 1,
                                          &output));
    // Comes after the CRTC has its new mode, because RandR refuses a screen too small for an
    // active CRTC. The pixels are passed as millimetres, too.
    xcb_randr_set_screen_size(*x11, x11->root(), mode.width, mode.height, mode.width, mode.height);
    x11->sync();
}

void Person::splitDisplay(int width) {
    const QSize all = x11->displays().value(0).size();
    // On a display of 1280 by 800, a width of 500 gives "500/1x800/1+0+0" and "780/1x800/1+500+0".
    // Only the left monitor gets the output, as the two are parts of one real display.
    const QString monitor = "%1/1x%2/1+%3+0";
    QProcess::execute("xrandr",
                      {"--setmonitor", "left", monitor.arg(width).arg(all.height()).arg(0), "screen", "--setmonitor",
                       "right", monitor.arg(all.width() - width).arg(all.height()).arg(width), "none"});
}

QRect Person::windowFrame() const {
    const xcb_window_t window = x11->frontWindow();
    const auto size = x11->answer(xcb_get_geometry_reply, xcb_get_geometry(*x11, window));
    // A window manager may put the window inside a frame of its own, so its position is asked for
    // relative to the root.
    const auto corner =
        x11->answer(xcb_translate_coordinates_reply, xcb_translate_coordinates(*x11, window, x11->root(), 0, 0));
    const QList<quint32> frame = x11->numbers(window, "_NET_FRAME_EXTENTS"); // left, right, top, bottom
    if (!size || !corner || frame.size() != 4)
        return {};
    // With a window of 800 by 600 at (110, 130) and extents 5, 5, 25, 5, the result is 810 by 630
    // at (105, 105). It is empty if the window has no such extents.
    return QRect(corner->dst_x, corner->dst_y, size->width, size->height)
        .adjusted(-int(frame[0]), -int(frame[2]), int(frame[1]), int(frame[3]));
}

void Person::screenshot(const QString &file) {
    const QRect display = x11->displays().first();
    const auto pixels = x11->answer(xcb_get_image_reply, xcb_get_image(*x11, XCB_IMAGE_FORMAT_Z_PIXMAP, x11->root(), 0,
                                                                       0, display.width(), display.height(), ~0u));
    // The image uses the reply's memory without copying it, so `pixels` has to live as long as
    // `picture`.
    const QImage picture(xcb_get_image_data(pixels.get()), display.width(), display.height(), QImage::Format_RGB32);
    EXPECT_TRUE(picture.convertToFormat(QImage::Format_RGB888).save(file, "PNG"));
}

// Measures in milliseconds how long the program took at most to answer a ping while `work` ran.
double Person::longestPauseDuring(const std::function<void()> &work) {
    QString program;
    EXPECT_TRUE(eventually([&] { return !(program = reader().program()).isEmpty(); })) << "The program doesn't run.";
    std::chrono::duration<double, std::milli> longest{0};
    std::jthread watch([&](const std::stop_token &stop) {
        // The second thread has its own reader and so shares none with `work`, which may use this
        // one's.
        const ScreenReader ownReader;
        do {
            const auto asked = SteadyClock::now();
            ownReader.ping(program);
            longest = std::max<decltype(longest)>(longest, SteadyClock::now() - asked);
            std::this_thread::sleep_for(2ms);
        } while (!stop.stop_requested());
    });
    work();
    // Asks the thread to stop and waits for its end. Only then may `longest` be read, and a ping
    // still unanswered at that moment is counted in full.
    watch = {};
    return longest.count();
}

const ScreenReader &Person::reader() {
    if (!screenReader)
        screenReader = std::make_unique<ScreenReader>();
    return *screenReader;
}

testing::AssertionResult Person::failure(const Control &control, const char *what) {
    QStringList shown;
    const QHash<Role, QString> kinds = {
        {Role::Switch, "Switch "}, {Role::Slider, "Slider "}, {Role::ListItem, "ListItem "}};
    // Writes the controls much as scenarios name them, with their states, so that a wrong name or
    // state is easy to spot. The window is read anew, after the waiting has ended.
    for (const ScreenReader::Element &element : reader().everything())
        shown += kinds.value(element.role) + '"' + element.name + '"' + (element.isEnabled ? "" : " (disabled)") +
                 (element.isChecked ? " (checked)" : "") + (element.hasFocus ? " (focused)" : "");
    return testing::AssertionFailure() << '"' << qUtf8Printable(control.name) << "\" " << what
                                       << ". The window shows: " << qUtf8Printable(shown.join(", "));
}

bool Person::bringToFront() {
    const bool isInFront = eventually([this] {
        // Looks before it asks, so a window already in front is left alone. One that doesn't exist
        // yet is only waited for.
        if (reader().isInFront())
            return true;
        if (reader().hasWindow())
            QProcess::execute("wmctrl", {"-F", "-a", windowTitle});
        return false;
    });
    EXPECT_TRUE(isInFront) << "The program's window doesn't come to the front.";
    return isInFront;
}

bool Person::moveTo(const Control &control) {
    const QRect area = bringToFront() ? areaOf(control) : QRect();
    if (!area.isValid())
        return false;
    // What has just come under a resting pointer takes no press.
    const QPoint place = placeIn(area, control);
    // From (100, 100) to (110, 105) is a distance of 15, so the pointer goes by way of (135, 105).
    if ((place - pointer).manhattanLength() <= 20) {
        move(place + QPoint(25, 0));
        letProgramFollow(); // once more: else both moves may be one to it
    }
    move(place);
    return true;
}

void Person::move(QPoint place) {
    pointer = place;
    xcb_test_fake_input(*x11, XCB_MOTION_NOTIFY, false, XCB_CURRENT_TIME, x11->root(), place.x(), place.y(), 0);
    letProgramFollow();
}

void Person::glide(QPoint end, qint64 steps) {
    for (; steps > 0; --steps) {
        // Divides what is left by the steps that are left, so rounding never adds up and the last
        // step lands exactly on the end. From 0 to 10 in 4 steps it goes 3, 5, 8, 10.
        move(pointer + (end - pointer) / qreal(steps));
        std::this_thread::sleep_for(betweenMoves);
    }
}

// Sends all presses at once, so that a busy machine can't pull a double click apart.
void Person::button(int number, std::initializer_list<bool> downs) {
    for (const bool down : downs)
        xcb_test_fake_input(*x11, down ? XCB_BUTTON_PRESS : XCB_BUTTON_RELEASE, number, down ? 0 : 1, XCB_NONE, 0, 0,
                            0);
    letProgramFollow();
}

void Person::letProgramFollow() {
    // The order matters: first the X server must have handled the input, and only then does an
    // answer from the program say anything about it.
    x11->sync();
    reader().ping(reader().program());
}
