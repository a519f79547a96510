#pragma once

#include <QString>

class InstallationSettings;

// Who the program is to the calendar service, and where that is.
struct CalendarSettings {
    static CalendarSettings from(const InstallationSettings &settings);

    // Without it nothing is asked of the network or the secret store.
    bool canSignIn() const { return !clientID.isEmpty(); }

    QString clientID;
    QString clientSecret;
    QString authorizationAddress;
    QString tokenAddress;
    QString scope;
    QString serviceAddress; // up to and with "/calendar/v3"
    QString probeAddress;
};
