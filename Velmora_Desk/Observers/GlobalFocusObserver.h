#pragma once

#include "Base/Clock.h"
#include "Hub/DataCentralManager.h"
#include "Persistence/ApplicationDBManager.h"
#include "Platform/Input/PointerWatcher.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"
#include "State/AppConstants.h"

// Tells the device which application is in front and whether the person writes in it, so that the device can show the
// application's shortcuts and open its own keyboard. The calculator has a reporter of its own. Main thread only.
class GlobalFocusObserver {
public:
    GlobalFocusObserver(DataCentralManager &hub, Clock &clock, Queue &main, const AppConstants &constants,
                        ApplicationDBManager &userApplications, RunningApplications &running, TextFocus &textFocus,
                        PointerWatcher &pointer);

    void startMonitoring();
    // To a device that has just come, or begun anew: it has forgotten what it was told.
    void tellAnew();

private:
    // An application, by its identifier, and since when it seems to have lost something.
    struct Loss {
        QString application;
        Clock::Duration since;
    };

    void checkFrontmostFocus();
    void handleGlobalLeftClick();
    bool heldFocusState(const RunningApplication &front, bool takesText);
    void noteLostWindow(const RunningApplication &front);
    // Whether the loss has lasted for `hold`. If not, checks again when it will have.
    bool isConfirmed(std::optional<Loss> &loss, const RunningApplication &front, Clock::Duration hold);
    void report(const RunningApplication &front, bool takesText);
    std::optional<ApplicationData> matchApplication(const RunningApplication &front) const;

    DataCentralManager &hub;
    Clock &clock;
    Queue &main;
    const AppConstants &constants;
    ApplicationDBManager &userApplications;
    RunningApplications &running;
    TextFocus &textFocus;
    PointerWatcher &pointer;

    RunningApplication lastFront;
    QString lastApplication; // by its identifier
    std::optional<bool> lastFocusState;
    QByteArray lastPayloadSent;
    bool forceResendForSameFocus = false;
    std::optional<Clock::Duration> lastClickTime;
    std::optional<Loss> pendingUnfocus, pendingWindowLost;

    Subscription applicationChanges, focusChanges, clicks;
    Timer nextCheck;
};
