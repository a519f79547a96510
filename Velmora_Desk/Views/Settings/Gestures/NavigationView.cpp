/*
 * Shows the gesture settings and opens the card that suits the menu item that led here. The
 * gyroscope's card opens at once and the trackpad's after 150 ms, while other ids open none.
 */
#include "Views/Settings/Gestures/NavigationView.h"

NavigationView::NavigationView(const ScreenServices &services, const QString &viewFrom,
                               const Queue::Job &hyperKeysChanged)
    : viewModel(services), services(services), viewFrom(viewFrom) {
    connect(&viewModel, &NavigationViewModel::hyperKeysChanged, this, hyperKeysChanged);
}

void NavigationView::appear() {
    viewModel.makeRows();
    if (viewFrom == "Nav Swipe Game")
        isExpandedGyroscope = true;
    else if (viewFrom == "Nav Swipe Gestures")
        expansion = services.clock.after(150ms, services.main, [this] { isExpanded = true; });
}
