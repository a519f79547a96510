/*
 * Turns pushes into scrolling that slows down by itself. A push adds to the speed and starts the
 * timer if it isn't running; each tick then lowers the speed, collects the distance covered and
 * sends whole pixels, labelled by the current phase. Another push sets the phase back to Pushed,
 * and the timer stops once hardly anything is left to come.
 */
#include "Input/ScrollWheelAnimator.h"

#include <cmath>

namespace {

constexpr Clock::Duration tickInterval = 1'000'000us / 120;
constexpr auto momentumDelay = 90ms; // without a push
constexpr double highestVelocity = 8000;
constexpr int longestStep = 160;

double secondsOf(Clock::Duration duration) { return std::max(std::chrono::duration<double>(duration).count(), 0.0001); }

} // namespace

ScrollWheelAnimator::ScrollWheelAnimator(Clock &clock, Queue &main, const Settings &settings, Emit onEmit)
    : clock(clock), main(main), settings(settings), onEmit(std::move(onEmit)), lastTime(clock.elapsed()),
      lastImpulseTime(clock.elapsed()) {}

void ScrollWheelAnimator::addImpulse(double pixels) {
    const Clock::Duration now = clock.elapsed();
    // With the default settings, a push right after another counts about 2.6 times, one 0.12
    // seconds later about 1.6 times.
    const double boost = settings.accelGain * std::exp(-secondsOf(now - lastImpulseTime) / settings.accelHalfLife) + 1;
    lastImpulseTime = now;
    // A speed that decays this way covers about speed times tauVelocity, hence the division: by
    // default, 10 pixels without a boost add 82 pixels a second and travel about 18 pixels.
    velocity += settings.speedMultiplier * pixels * boost / settings.tauVelocity;
    velocity = std::clamp(velocity, -highestVelocity, highestVelocity);
    phase = Pushed;
    if (timer.isActive())
        return;
    // Otherwise the first tick would count the idle time as scrolling.
    lastTime = now;
    timer = clock.every(tickInterval, main, [this] { tick(); });
}

void ScrollWheelAnimator::tick() {
    const Clock::Duration now = clock.elapsed();
    const double passed = secondsOf(now - lastTime);
    lastTime = now;
    if (phase == Moving && now - lastImpulseTime > momentumDelay)
        phase = LetGo;

    velocity *= std::exp(-passed / settings.tauVelocity);
    accumulator += passed * velocity;
    // Cutting off the fraction keeps it for later: 2.7 sends 2 and leaves 0.7.
    if (const int step = std::clamp(int(accumulator), -longestStep, longestStep)) {
        accumulator -= step;
        emitStep(step);
    }

    // By default, 0.3 pixels left at speed 5 make 1.4 to come, so it goes on; at speed 3 they make
    // 0.96, and it ends.
    const double stillToCome = accumulator + velocity * settings.tauVelocity;
    if (std::abs(velocity) < 6 && (std::abs(accumulator) < 0.25 || std::abs(stillToCome) < 1)) {
        timer.cancel();
        velocity = accumulator = 0;
        if (phase >= LetGo)
            onEmit(0, ScrollGesturePhase::none, ScrollMomentumPhase::end);
        else
            onEmit(0, ScrollGesturePhase::ended, ScrollMomentumPhase::none);
    }
}

void ScrollWheelAnimator::emitStep(int pixels) {
    switch (phase) {
    case Pushed:
        onEmit(pixels, ScrollGesturePhase::began, ScrollMomentumPhase::none);
        phase = Moving;
        break;
    case Moving:
        onEmit(pixels, ScrollGesturePhase::changed, ScrollMomentumPhase::none);
        break;
    case LetGo:
        onEmit(pixels, ScrollGesturePhase::none, ScrollMomentumPhase::begin);
        phase = Coasting;
        break;
    case Coasting:
        onEmit(pixels, ScrollGesturePhase::none, ScrollMomentumPhase::continues);
        break;
    }
}
