/*
 * Switches between the two pages of the reset by flags, the second following 100 ms after the
 * first is confirmed, and starts the factory reset.
 */
#include "Views/Settings/Device/ResetScreen.h"

void ResetScreen::continueTapped() {
    isImageBig = true;
    pageTurn = services.clock.after(100ms, services.main, [this] { isContinueTap = true; });
}

void ResetScreen::notNowTapped() {
    isImageBig = false;
    isContinueTap = false;
}

void ResetScreen::resetAllTapped() {
    isResetTap = true;
    reset.factoryReset();
}
