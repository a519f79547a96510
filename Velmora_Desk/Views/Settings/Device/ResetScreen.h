#pragma once

#include "ViewModels/Profiles/DeviceReset.h"

// Asks twice, and then has everything erased.
class ResetScreen : public Screen {
    Q_OBJECT
    PUBLISHED(bool, isImageBig, false)    // the arrow of the first page is on its way
    PUBLISHED(bool, isContinueTap, false) // the second page is shown
    PUBLISHED(bool, isResetTap, false)    // the erasing is shown over it

public:
    ResetScreen(const ScreenServices &services, DeviceReset &reset) : services(services), reset(reset) {}

    Q_INVOKABLE void continueTapped();
    Q_INVOKABLE void notNowTapped();
    Q_INVOKABLE void resetAllTapped();
    // Hides the overlay; the reset itself goes on.
    Q_INVOKABLE void closeOverlay() { isResetTap = false; }

private:
    const ScreenServices &services;
    DeviceReset &reset;
    Timer pageTurn;
};
