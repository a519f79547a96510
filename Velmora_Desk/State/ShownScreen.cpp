#include "State/ShownScreen.h"

void ShownScreen::show(std::shared_ptr<Screen> screen) {
    // Keeps the old screen alive until the job has run: its QML still uses it until then.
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
        load();
        if (shown)
            shown->appear();
    });
}

void ShownScreen::load() {
    if (const auto screen = shown)
        screen->load();
}
