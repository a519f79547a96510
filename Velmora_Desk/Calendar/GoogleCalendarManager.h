#pragma once

#include "Calendar/CalendarService.h"

#include <QObject>

struct CalendarSettings;
class DataCentralManager;
class WebClient;

// Keeps the calendar service ready: silently from the stored session where it can, through the browser when the device
// asks for that. Tells the device whether this computer is "verified", that is, holds a sign-in. On the main thread.
class GoogleCalendarManager : public QObject {
    Q_OBJECT

public:
    using Done = std::function<void(const QString &error)>;

    GoogleCalendarManager(const CalendarSettings &settings, DataCentralManager &hub, GoogleSignIn &signIn,
                          WebClient &web);

    // At launch. Asks only the secret store.
    void restorePreviousSignIn();

    // Without an error, `service` is ready for queries. Only an interactive call opens the browser. Callers that come
    // while the service is being made ready wait for that.
    void ensureService(bool interactive, Done done);
    CalendarService service;

Q_SIGNALS:
    // The device has been told of a completed sign-in.
    void verificationDone();
    // The person has asked for the calendar in vain.
    void signInFailed(const QString &reason);
    // The device has asked about the sign-in, and there is one.
    void deviceConnected();

private:
    using Next = std::function<void()>;
    using Answer = std::function<void(bool)>;

    void openAndLoadCalendar();
    void initializeServiceInternal(bool interactive, Done done);
    Done completingSession(const char *how, Done done);
    void sendReAuthNeeded();

    void sendVerificationStatus(Next next);
    void sendVerificationDone();
    void announceDeviceIfVerified();
    void isAlreadyVerified(Answer answer);
    void isInternetAvailable(Answer answer);

    const CalendarSettings &settings;
    DataCentralManager &hub;
    GoogleSignIn &signIn;
    WebClient &web;

    bool isServiceReady = false;
    std::shared_ptr<QList<Next>> initTask; // who waits for the initialisation that runs
};
