#pragma once

#include "Calendar/CalendarEventRequests.h"
#include "Calendar/CalendarReminderService.h"
#include "Calendar/GoogleCalendarManager.h"
#include "Calendar/GoogleSignIn.h"

// All that stands between the device and the person's calendar. It lives on the main thread and waits for nothing
// there: the web and the secret store answer later, and must not once it has gone.
struct CalendarBridge {
    const CalendarSettings settings;
    DataCentralManager &hub;
    CalendarReminderRepository &repository;
    SecretStore &secrets;
    WebClient &web;
    DesktopActions &desktop;
    Clock &clock;
    Queue &main;
    Queue &worker;

    BrowserSignIn browser{settings, desktop, clock, main, worker};
    GoogleSignIn signIn{settings, browser, secrets, web, clock};
    GoogleCalendarManager manager{settings, hub, signIn, web};
    CalendarEventRequests requests{hub, manager};
    CalendarReminderService reminders{hub, manager, repository, clock, main};
};
