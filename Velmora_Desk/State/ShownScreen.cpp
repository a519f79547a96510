#include "State/ShownScreen.h"

void ShownScreen::show(std::shared_ptr<Screen> screen) {
    // Whatever draws the one before goes first, and lives until it has.
    main.post([this, before = std::exchange(wanted, std::move(screen))] { follow(); });
}

void ShownScreen::follow() {
    if (wanted == shown)
        return;
    if (const auto old = std::exchange(shown, nullptr))
        old->disappear();
    main.post([this, next = wanted] {
        if (next != wanted || next == shown)
            return;
        shown = next;
        if (shown)
            shown->appear();
    });
}
