#include "Input/ZoomAnimator.h"

#include <cmath>

namespace {

constexpr Clock::Duration tickInterval = 1'000'000us / 60;
constexpr auto pressGap = 45ms;
constexpr double tau = 0.18; // seconds in which the speed falls to about a third
constexpr double step = 0.1;
constexpr double mostToCome = 10; // whatever the device says, the zooming ends soon

} // namespace

void ZoomAnimator::add(double amount) {
    // All of it comes about while the speed dies away.
    velocity = std::clamp(velocity + amount / tau, -mostToCome / tau, mostToCome / tau);
    if (timer.isActive())
        return;
    lastTime = clock.elapsed();
    timer = clock.every(tickInterval, main, [this] { tick(); });
}

void ZoomAnimator::tick() {
    const Clock::Duration now = clock.elapsed();
    const double passed = std::max(std::chrono::duration<double>(now - lastTime).count(), 0.0001);
    lastTime = now;
    velocity *= std::exp(-passed / tau);
    accumulator += passed * velocity;

    if (std::abs(accumulator) >= step && (!lastPressTime || now - *lastPressTime >= pressGap)) {
        const bool in = accumulator > 0;
        accumulator -= in ? step : -step;
        lastPressTime = now;
        onPress(in);
    }
    if (std::abs(velocity) < 0.02 && std::abs(accumulator) < step) {
        timer.cancel();
        velocity = accumulator = 0;
    }
}
