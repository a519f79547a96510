#pragma once

#include "State/EntryList.h"
#include "State/Exposed.h"
#include "ViewModels/ScreenServices.h"

// The computers that the device is paired with.
class MultiSwitchScreen : public Screen {
    Q_OBJECT
    // Of each its `bleNo`, `name` and `isConnected`.
    EXPOSED(EntryList, computers)
    PUBLISHED(bool, isExpandedDevice, false) // the card that lists them

public:
    explicit MultiSwitchScreen(const ScreenServices &services) : services(services) {}

    void load() override { loadAvailablePCs(); }

    Q_INVOKABLE void logPCName(const QString &name) const;
    // Only a connected computer can be forgotten. It stays in the list.
    Q_INVOKABLE void forgetPC(qint64 bleNo);

private:
    void loadAvailablePCs();

    const ScreenServices &services;
};
