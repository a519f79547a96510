#pragma once

#include "State/Exposed.h"
#include "ViewModels/Settings/NavigationViewModel.h"

// The gestures of the device, on a card for each family.
class NavigationView : public Screen {
    Q_OBJECT
    // Which cards are open: the trackpad's first, and two within the one for the hyper keys.
    PUBLISHED(bool, isExpanded, false)
    PUBLISHED(bool, isExpandedcornerSwipeBar, false)
    PUBLISHED(bool, isExpandedHyperKeyBar, false)
    PUBLISHED(bool, navigation_Editing, false)
    PUBLISHED(bool, media_Controls, false)
    PUBLISHED(bool, isExpandedGyroscope, false)
    EXPOSED(NavigationViewModel, viewModel)

public:
    // `viewFrom` is the id of the menu item that leads here. `hyperKeysChanged` is called when those have been stored.
    NavigationView(const ScreenServices &services, const QString &viewFrom, const Queue::Job &hyperKeysChanged);

    void load() override { viewModel.loadNavigationSettings(); }
    void appear() override;

private:
    const ScreenServices &services;
    const QString viewFrom;
    Timer expansion;
};
