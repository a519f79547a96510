/*
 * Runs the greeting on three timers started together: up at 250 ms, down at 750 ms, off at 1500
 * ms.
 */
#include "Views/Onboarding/HelloScreenAnimation.h"

void HelloScreenAnimation::appear() {
    const auto jump = [this](bool isUp) {
        isJumping = isUp;
        showBar = isUp;
    };
    jump(false);
    isEraseOut = false;
    steps = {clock.after(250ms, main, std::bind_front(jump, true)),
             clock.after(750ms, main, std::bind_front(jump, false)),
             clock.after(1500ms, main, [this] { isEraseOut = true; })};
}
