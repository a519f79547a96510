/*
 * Turns the device's text commands into pointer moves and held buttons and keys. handleCommand()
 * picks the case by how the command begins: beginHold() starts a hold, release() ends it, and a
 * move goes to dragMove() while anything is held, else to smoothedMove(). Both kinds of move share
 * the remainder that whole points leave over; release() clears it, so nothing carries over between
 * a hold and free moves. The public methods take the lock, and the private ones expect it to be
 * held.
 */
#include "Input/MouseDataHandler.h"

#include "Base/KeyCodes.h"
#include "Input/DeviceNumber.h"
#include "Models/Pointer.h"

#include <QRegularExpression>

#include <cmath>
#include <numeric>

namespace {

// After so long a pause, a move isn't evened out with those before it.
constexpr auto smoothingTime = 250ms;
constexpr qsizetype smoothingWindow = 3;

constexpr std::pair<QStringView, MouseButton> buttons[] = {
    {u"LEFT", MouseButton::Left}, {u"MIDDLE", MouseButton::Middle}, {u"RIGHT", MouseButton::Right}};

constexpr std::pair<QStringView, quint16> modifiers[] = {{u"SHIFT", KeyCodes::Shift},
                                                         {u"CTRL", KeyCodes::Control},
                                                         {u"ALT", KeyCodes::Option},
                                                         {u"CMD", KeyCodes::Command},
                                                         {u"WIN", KeyCodes::Command}};

std::optional<MouseButton> buttonNamed(const QString &name) {
    for (const auto &[known, button] : buttons) {
        if (known.compare(name, Qt::CaseInsensitive) == 0)
            return button;
    }
    return std::nullopt;
}

// What the names of a list such as "LEFT+RIGHT" stand for, each once.
template <class Value>
QList<Value> valuesNamed(const QString &names, std::optional<Value> (*valueNamed)(const QString &)) {
    QList<Value> values;
    for (const QString &name : names.split(u'+')) {
        // Unknown names are left out. "CMD+WIN" gives Command once, so the key isn't pressed
        // twice.
        if (const auto value = valueNamed(name.trimmed()); value && !values.contains(*value))
            values += *value;
    }
    return values;
}

// The "3.5,-2" of a move.
std::optional<QPointF> deltaIn(const QString &text) {
    const QStringList parts = text.split(u',', Qt::SkipEmptyParts);
    if (parts.size() != 2)
        return std::nullopt;
    const auto x = deviceNumber(parts[0]), y = deviceNumber(parts[1]);
    return x && y ? std::optional(QPointF(*x, *y)) : std::nullopt;
}

} // namespace

MouseDataHandler::MouseDataHandler(DataCentralManager &hub, Clock &clock, InputEvents &input)
    : clock(clock), input(input) {
    hub.on("MouseData", [this](const Message &message) {
        if (const auto data = message.read<MouseData>())
            handleCommand(data->action);
    });
    connect(&hub, &DataCentralManager::inputEnded, this, &MouseDataHandler::releaseAll);
}

void MouseDataHandler::handleCommand(const QString &action) {
    const std::lock_guard lock(dragLock);
    if (action.startsWith(u"MOVE:")) {
        if (const auto delta = deltaIn(action.sliced(5)))
            isHolding() ? dragMove(*delta) : smoothedMove(*delta);
    } else if (action.startsWith(u"DRAG_DOWN")) {
        static const QRegularExpression colonsAround("^:+|:+$");
        // "DRAG_DOWN:LEFT+RIGHT:SHIFT" leaves "LEFT+RIGHT:SHIFT" here.
        beginHold(action.sliced(9).remove(colonsAround));
    } else if (action.startsWith(u"DRAG_UP")) {
        release();
    } else {
        // "LEFT_DOWN:CMD" becomes the spec "LEFT:CMD". The UP of any button ends the whole hold,
        // not just that button.
        for (const auto &[name, button] : buttons) {
            if (action.startsWith(name + u"_DOWN"))
                beginHold(name + action.sliced(name.size() + 5));
            else if (action.startsWith(name + u"_UP"))
                release();
        }
    }
}

void MouseDataHandler::releaseAll() {
    const std::lock_guard lock(dragLock);
    release();
}

// Holds what `spec` names, such as "LEFT+RIGHT:SHIFT", and nothing else.
void MouseDataHandler::beginHold(const QString &spec) {
    // If the end of the hold before was lost, its buttons and keys would otherwise stay down.
    release();
    const QStringList names = spec.split(u':');
    // Without a colon, value(1) is an empty text, which names no modifier.
    heldModifiers = valuesNamed(names.value(1), modifierNamed);
    heldButtons = valuesNamed(names.value(0), buttonNamed);
    // Modifiers go down before the buttons, so that the press already happens with them held.
    for (const quint16 modifier : heldModifiers)
        input.postKey(modifier, true);
    if (!heldModifiers.isEmpty())
        input.pressModifiers();
    for (const MouseButton button : heldButtons)
        input.postButton(button, true);
}

void MouseDataHandler::release() {
    // Buttons go up before the modifiers, so that a drop still happens with them held. Taking each
    // entry out of its list makes a second call post nothing.
    while (!heldButtons.isEmpty())
        input.postButton(heldButtons.takeLast(), false);
    while (!heldModifiers.isEmpty())
        input.postKey(heldModifiers.takeLast(), false);
    remainder = {};
    smoothingBuffer.clear();
    lastMoveTime.reset();
}

// Not smoothed: what is dragged must land exactly where the person means.
void MouseDataHandler::dragMove(QPointF delta) {
    remainder += delta;
    // The cut goes towards zero, and the rest waits for the next move: two moves of 0.6 give no
    // step at first, then one point with 0.2 left over.
    const QPoint step(int(remainder.x()), int(remainder.y()));
    remainder -= step;
    if (!step.isNull())
        input.movePointerBy(step);
}

// Moves by the average of the last few moves.
void MouseDataHandler::smoothedMove(QPointF delta) {
    const Clock::Duration now = clock.elapsed();
    // The first move after a release or a long pause starts afresh, so that old moves don't pull
    // on its direction.
    if (!lastMoveTime || now - *lastMoveTime > smoothingTime) {
        remainder = {};
        smoothingBuffer.clear();
    }
    lastMoveTime = now;
    smoothingBuffer += delta;
    if (smoothingBuffer.size() > smoothingWindow)
        smoothingBuffer.removeFirst();
    // Divided by the moves that are there, not by the full window, so that a first move counts in
    // full: 3, 6 and 0 are averaged to 3, 4.5 and 3.
    remainder += std::accumulate(smoothingBuffer.begin(), smoothingBuffer.end(), QPointF()) / smoothingBuffer.size();
    // Rounds to the nearest point, halves upwards, and the remainder may turn negative to make up
    // for it. Averages of 3, 4.5 and 3 give steps of 3, 5 and 3, with -0.5 left over.
    const QPoint step(int(std::floor(remainder.x() + 0.5)), int(std::floor(remainder.y() + 0.5)));
    remainder -= step;
    input.movePointerBy(step);
}

std::optional<quint16> modifierNamed(const QString &name) {
    for (const auto &[known, modifier] : modifiers) {
        if (known.compare(name, Qt::CaseInsensitive) == 0)
            return modifier;
    }
    return std::nullopt;
}
