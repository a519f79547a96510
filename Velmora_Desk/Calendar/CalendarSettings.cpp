/*
 * Gathers the calendar's settings from those of the installation, with the client id deciding
 * whether there are any.
 */
#include "Calendar/CalendarSettings.h"

#include "State/InstallationSettings.h"

CalendarSettings CalendarSettings::from(const InstallationSettings &settings) {
    constexpr auto signIn = "signing in to the calendar";
    const QString clientID = settings.text("oauthClientId", signIn);
    // Without a client id the rest is not even looked up, and the caller gets default settings
    // instead of a partly filled set.
    if (clientID.isEmpty())
        return {};
    return {.clientID = clientID,
            .clientSecret = settings.text("oauthClientSecret", "signing in with a client secret"),
            .authorizationAddress = settings.text("oauthAuthorizationAddress", signIn),
            .tokenAddress = settings.text("oauthTokenAddress", signIn),
            .scope = settings.text("calendarScope", signIn),
            .serviceAddress = settings.text("calendarServiceAddress", "the calendar"),
            .probeAddress = settings.text("connectivityProbeAddress", "telling the device of the sign-in")};
}
