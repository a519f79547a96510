#pragma once

#include "Base/Clock.h"
#include "State/Published.h"

class FeedbackService;

// The form in which the person writes to us. What is in it stays until it has been sent or called off, whatever becomes
// of the window and the cable. Main thread only.
class FeedbackDialog : public QObject {
    Q_OBJECT
    PUBLISHED(bool, isPresented, false)
    PUBLISHED(QString, name)
    PUBLISHED(QString, email)
    PUBLISHED(QString, comment)
    PUBLISHED(QString, statusMessage)
    PUBLISHED(bool, statusIsError, false)
    // False where no mail service is set up.
    PUBLISHED(bool, canSend, true)
    // Stays true until the thanks have been shown.
    PUBLISHED(bool, isSending, false)

public:
    FeedbackDialog(FeedbackService &service, Clock &clock, Queue &main) : service(service), clock(clock), main(main) {}

    // Shows an empty form.
    Q_INVOKABLE void open();
    Q_INVOKABLE void cancel();
    Q_INVOKABLE void submit();

Q_SIGNALS:
    // The keyboard is to go to this field: "name", "email" or "comment".
    void faultFound(const QString &field);

private:
    void refuse(const QString &field, const QString &message);
    void showOutcome(bool isSent);

    FeedbackService &service;
    Clock &clock;
    Queue &main;
    Timer closing;
};
