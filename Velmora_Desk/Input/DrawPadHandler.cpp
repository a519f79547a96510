#include "Input/DrawPadHandler.h"

#include "Input/DeviceNumber.h"
#include "Input/Geometry.h"

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

// A stroke that hasn't gone on for this long counts as ended: its end must have been lost.
constexpr auto stuckReleaseDelay = 3s;
// How far the pointer may be from the last stroke for the next one to keep its place.
constexpr double reAnchorDistance = 3;
// For how long a window manager may hold the pointer at a click.
constexpr auto longestHold = 1s;

// Leaves out what is not a point.
QList<QPointF> parsePoints(const QJsonArray &array) {
    QList<QPointF> points;
    for (const QJsonValue entry : array) {
        const auto x = deviceNumber(entry[0]), y = deviceNumber(entry[1]);
        if (x && y)
            points += QPointF(*x, *y);
    }
    return points;
}

} // namespace

DrawPadHandler::DrawPadHandler(DataCentralManager &hub, Clock &clock, InputEvents &input) : clock(clock), input(input) {
    hub.on("DrawPadData",
           [this](const Message &message) { queue.post([this, json = message.json] { process(json); }); });
    connect(&hub, &DataCentralManager::inputEnded, this, &DrawPadHandler::releaseAll);
}

void DrawPadHandler::releaseAll() {
    queue.dropPending();
    queue.post([this] { end(); });
}

void DrawPadHandler::process(const QJsonObject &message) {
    if (const double sent = message["aspect"_L1].toDouble(); sent > 0)
        aspect = sent;
    const QList<QPointF> points = parsePoints(message["points"_L1].toArray());
    const QString action = message["action"_L1].toString();
    if (action == "DOWN" && !points.isEmpty())
        begin(points);
    else if (action == "MOVE")
        draw(points);
    else if (action == "UP") {
        draw(points);
        end();
    }
}

void DrawPadHandler::begin(const QList<QPointF> &points) {
    end(); // the end of the stroke before was lost
    isPointerStuck = false;
    anchor(points.first());
    moveTo(points.first());
    input.postButton(MouseButton::Left, true);
    isDown = true;
    draw(points.sliced(1));
}

void DrawPadHandler::draw(const QList<QPointF> &points) {
    if (!isDown)
        return;
    for (const QPointF &point : points)
        moveTo(point);
    stuckRelease = clock.after(stuckReleaseDelay, queue, [this] { end(); });
}

void DrawPadHandler::end() {
    stuckRelease.cancel();
    if (!std::exchange(isDown, false))
        return;
    input.movePointer(lastPoint);
    input.postButton(MouseButton::Left, false);
}

// Lays the pad over half of the display that holds the pointer, with `point` where the pointer is.
void DrawPadHandler::anchor(QPointF point) {
    const QPoint cursor = input.pointerPosition().value_or(lastPoint);
    const QPoint moved = cursor - lastPoint;
    if (hasAnchor && std::hypot(moved.x(), moved.y()) <= reAnchorDistance)
        return;
    const QList<QRect> displays = input.displays();
    const auto holdsCursor = [&](const QRect &display) { return display.contains(cursor); };
    const auto display = std::find_if(displays.begin(), displays.end(), holdsCursor);
    displayBounds = display == displays.end() ? displays.first() : *display;

    const double width = displayBounds.width(), height = displayBounds.height(), shape = width / height;
    if (aspect > shape)
        scale = {0.5 * width, shape * 0.5 / aspect * height};
    else
        scale = {aspect * 0.5 / shape * width, 0.5 * height};
    offset = {cursor.x() - point.x() * scale.x(), cursor.y() - point.y() * scale.y()};
    hasAnchor = true;
}

void DrawPadHandler::moveTo(QPointF point) {
    const QPointF position(offset.x() + point.x() * scale.x(), offset.y() + point.y() * scale.y());
    lastPoint = within(displayBounds, position).toPoint();
    const std::optional<QPoint> before = input.pointerPosition();
    input.movePointer(lastPoint);
    if (before && before != lastPoint)
        awaitLeaving(*before);
}

// While a window manager holds the pointer, the display keeps only the last of its moves, and tells its old place.
void DrawPadHandler::awaitLeaving(QPoint place) {
    const Clock::Duration start = clock.elapsed();
    while (!isPointerStuck && input.pointerPosition() == place) {
        clock.sleep(1ms);
        isPointerStuck = clock.elapsed() - start > longestHold;
    }
}
