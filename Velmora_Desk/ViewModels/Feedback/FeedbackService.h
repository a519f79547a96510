#pragma once

#include "Base/Clock.h"

class InstallationSettings;
class WebClient;

struct Feedback {
    QString name;
    QString email; // to reply to
    QString comment;
};

// Mails us what a person has written, through the service that the installation's settings name. Main thread only.
class FeedbackService {
public:
    FeedbackService(const InstallationSettings &settings, const Clock &clock, WebClient &web)
        : settings(settings), clock(clock), web(web) {}

    // Whether the settings name a mail service. If not, the console says what is missing.
    bool isSetUp() const;

    // One try. `done` learns whether the service has accepted the mail.
    void sendFeedback(const Feedback &feedback, const std::function<void(bool isSent)> &done);

private:
    const InstallationSettings &settings;
    const Clock &clock;
    WebClient &web;
};
