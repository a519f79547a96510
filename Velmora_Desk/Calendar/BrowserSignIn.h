#pragma once

#include "Base/Clock.h"
#include "Calendar/CalendarSettings.h"

class DesktopActions;
class QUrlQuery;

// The person's part of a sign-in: the account's page in their own browser, which comes back with a code that only this
// program can redeem (OAuth 2.0 with PKCE). On the main thread.
class BrowserSignIn {
public:
    struct Grant {
        QString code;
        QString verifier;
        QString redirectAddress;
        QString error; // why there is none
    };
    using Done = std::function<void(const Grant &)>;

    BrowserSignIn(const CalendarSettings &settings, DesktopActions &desktop, Clock &clock, Queue &main, Queue &worker);

    // An attempt that is still under way fails: the person may have closed its page.
    void begin(Done done);

private:
    struct Attempt;

    void openPage();
    void takeAnswer(const QUrlQuery &query);
    void finish(const Grant &grant);

    const CalendarSettings &settings;
    DesktopActions &desktop;
    Clock &clock;
    Queue &main;
    Queue &worker;
    std::shared_ptr<Attempt> attempt;
};
