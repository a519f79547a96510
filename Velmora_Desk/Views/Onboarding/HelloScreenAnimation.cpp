#include "Views/Onboarding/HelloScreenAnimation.h"

void HelloScreenAnimation::appear() {
    const auto jump = [this] {
        isJumping = !isJumping;
        showBar = !showBar;
    };
    steps = {clock.after(250ms, main, jump), clock.after(750ms, main, jump),
             clock.after(1500ms, main, [this] { isEraseOut = !isEraseOut; })};
}
