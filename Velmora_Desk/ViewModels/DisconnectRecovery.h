#pragma once

#include "ViewModels/ScreenServices.h"

// Brings the person back to the first-connection screen when the device goes away, for a screen that can't do without
// it. Main thread only.
class DisconnectRecovery : public QObject {
    Q_OBJECT

public:
    // Why the person should not be brought back at the moment, in words for the console; nullptr when they should.
    using Excuse = std::function<const char *()>;

    DisconnectRecovery(const char *screen, const ScreenServices &services, Excuse excuse);

    // The screen has appeared, or disappears: only in between does the loss of the device count.
    void activate();
    void deactivate() { isScreenActive = false; }

    void recover(const QString &reason);

    // Whether the screen may still lead on: it is shown, and not on the way back.
    bool isScreenInCharge() const { return isScreenActive && !isRecovering; }

private:
    void handleLinkChange(bool isThere, const char *reason);

    const QByteArray name; // on the console
    const ScreenServices &services;
    const Excuse excuse;
    bool isScreenActive = false;
    bool hadActiveUsbConnection;
    bool isRecovering = false;
};
