#pragma once

#include "Base/Clock.h"
#include "State/Published.h"

class FeedbackService;

// The form in which the person writes to us. The texts are in its fields, and go with them. Main thread only.
class FeedbackDialog : public QObject {
    Q_OBJECT
    PUBLISHED(bool, isPresented, false)
    PUBLISHED(QString, statusMessage)
    PUBLISHED(bool, statusIsError, false)
    // Until the outcome has been shown, too.
    PUBLISHED(bool, isSending, false)

public:
    FeedbackDialog(FeedbackService &service, Clock &clock, Queue &main) : service(service), clock(clock), main(main) {}

    Q_INVOKABLE void open();
    Q_INVOKABLE void cancel();
    Q_INVOKABLE void submit(const QString &name, const QString &email, const QString &comment);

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
