/*
 * Checks the form's fields, hands them to the service and shows what came of it. open() clears the
 * form and decides canSend, submit() stops at the first fault or sends, and showOutcome() ends the
 * attempt. isSending is the lock between them: while it is true, submit() and cancel() do nothing.
 */
#include "Views/Feedback/FeedbackDialog.h"

#include "ViewModels/Feedback/FeedbackService.h"

#include <QPointer>
#include <QRegularExpression>

namespace {

constexpr auto thanksDuration = 1500ms;

bool isEmailAddress(const QString &text) {
    // Only the shape counts: one @, no spaces, and a dot after the @ with something on both sides
    // of it.
    static const QRegularExpression pattern(R"(^[^@\s]+@[^@\s]+\.[^@\s]+$)",
                                            QRegularExpression::UseUnicodePropertiesOption);
    return pattern.match(text).hasMatch();
}

} // namespace

void FeedbackDialog::open() {
    for (QProperty<QString> *text : {&name, &email, &comment, &statusMessage})
        *text = QString();
    canSend = service.isSetUp();
    statusIsError = !canSend;
    if (!canSend)
        statusMessage = QString("Feedback can't be sent from this computer: no mail service is set up for it.");
    isPresented = true;
}

void FeedbackDialog::cancel() {
    if (!isSending)
        isPresented = false;
}

void FeedbackDialog::submit() {
    if (isSending || !canSend)
        return;
    const Feedback feedback{name.value().trimmed(), email.value().trimmed(), comment.value().trimmed()};
    if (feedback.name.isEmpty())
        return refuse("name", "Please enter your name.");
    if (!isEmailAddress(feedback.email))
        return refuse("email", "Please enter a valid email address.");
    if (feedback.comment.isEmpty())
        return refuse("comment", "Please add a comment.");

    statusMessage = QString();
    isSending = true;
    // The answer may come when the dialog has been deleted, which makes self null. isSending is
    // set before the call, so that even an immediate failure can reset it.
    service.sendFeedback(feedback, [self = QPointer(this)](bool isSent) {
        if (self)
            self->showOutcome(isSent);
    });
}

void FeedbackDialog::refuse(const QString &field, const QString &message) {
    statusIsError = true;
    statusMessage = message;
    Q_EMIT faultFound(field);
}

void FeedbackDialog::showOutcome(bool isSent) {
    statusIsError = !isSent;
    statusMessage = QString(isSent ? "✓ Thank you! Your feedback has been sent."
                                   : "✕ Failed to send feedback. Please try again later.");
    if (!isSent) {
        isSending = false;
        return;
    }
    // Until then isSending still holds, so the thanks can't be cancelled nor the form sent twice.
    closing = clock.after(thanksDuration, main, [this] {
        isSending = false;
        isPresented = false;
    });
}
