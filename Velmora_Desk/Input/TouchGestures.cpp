/*
 * Turns gesture messages from the device into scrolling and zooming. Each message is sorted by its
 * key name: plain scroll amounts become impulses for a vertical or a horizontal animator, which
 * posts pixels bit by bit, and zoom amounts go to an animator that presses single steps. Scroll
 * amounts marked as wheel movement skip the animators and are gathered into whole notches.
 * Gestures with other key names go to the trigger callback, and amounts that can't be read as a
 * number are dropped.
 */
#include "Input/TouchGestures.h"

#include "Input/DeviceNumber.h"
#include "Input/KeyShortcuts.h"

namespace {

constexpr double wheelZoomPixelsPerNotch = 10;
constexpr int mostNotches = 5; // at once

// The number after `beginning`.
std::optional<double> numberAfter(QStringView beginning, const QString &value) {
    // Also empty when the beginning doesn't match, which lets handle try one beginning after
    // another.
    return value.startsWith(beginning) ? deviceNumber(value.mid(beginning.size())) : std::nullopt;
}

} // namespace

// The animators' callbacks keep a reference to the InputEvents object itself, so it must outlive
// them.
TouchGestures::TouchGestures(DataCentralManager &hub, Clock &clock, Queue &main, InputEvents &input,
                             std::function<void(const ShortcutsKeyData &)> trigger)
    : input(input), trigger(std::move(trigger)),
      scrollAnimator(clock, main, {.speedMultiplier = 3.2},
                     [&input](int pixels, ScrollGesturePhase phase, ScrollMomentumPhase momentum) {
                         input.postScroll({.vertical = pixels, .phase = phase, .momentum = momentum});
                     }),
      horizontalScrollAnimator(clock, main,
                               {.speedMultiplier = 6.5, .tauVelocity = 0.08, .accelGain = 4.5, .accelHalfLife = 0.08},
                               [&input](int pixels, ScrollGesturePhase phase, ScrollMomentumPhase momentum) {
                                   input.postScroll({.horizontal = pixels, .phase = phase, .momentum = momentum});
                               }),
      zoomAnimator(clock, main, [&input](bool in) { zoom(input, in); }) {
    hub.onMain("SwipeAndTapData", [this](const Message &message) {
        if (const auto gesture = message.as<ShortcutsKeyData>())
            handle(*gesture);
    });
}

void TouchGestures::handle(const ShortcutsKeyData &gesture) {
    const auto &[id, key, windows, value] = gesture.keyDetails;
    if (key == "Scroll Begin") {
        // Pixels left over from the last gesture must not count towards the first notch of this
        // one.
        wheelZoomAccumulator = 0;
    } else if (key == "Scroll Vertical") {
        if (const auto pixels = numberAfter(u"WHEEL:", value))
            zoomWithWheel(*pixels);
        else if (const auto pixels = deviceNumber(value))
            scrollAnimator.addImpulse(*pixels);
    } else if (key == "Scroll Horizontal") {
        if (const auto pixels = deviceNumber(value))
            horizontalScrollAnimator.addImpulse(*pixels);
    } else if (key == "Zoom") {
        // The direction is in the text before the number; the animator expects it as the sign.
        if (const auto amount = numberAfter(u"Zooming In:", value))
            zoomAnimator.add(*amount);
        else if (const auto amount = numberAfter(u"Zooming Out:", value))
            zoomAnimator.add(-*amount);
    } else {
        trigger(gesture);
    }
}

// Sends steps of the wheel, with which drawing programs zoom.
void TouchGestures::zoomWithWheel(double pixels) {
    wheelZoomAccumulator += pixels;
    // Rounds towards zero, so both directions behave alike: 14 pixels give 1 notch and leave 4,
    // -14 give -1 and leave -4. The rest waits for the next message.
    const int notches = int(wheelZoomAccumulator / wheelZoomPixelsPerNotch);
    if (notches == 0)
        return;
    wheelZoomAccumulator -= notches * wheelZoomPixelsPerNotch;
    // All whole notches have been taken off above, so those beyond the limit are lost, not sent
    // later: 83 pixels make 8 notches, of which 5 are sent and 3 pixels stay.
    input.postScroll(
        {.unit = ScrollEvent::Lines, .vertical = std::clamp(notches, -mostNotches, mostNotches), .tag = wheelZoomTag});
}
