#include "Views/Feedback/FeedbackDialog.h"

#include "ViewModels/Feedback/FeedbackService.h"

#include <QPointer>
#include <QRegularExpression>

namespace {

constexpr auto outcomeDuration = 1500ms;

bool isEmailAddress(const QString &text) {
    static const QRegularExpression pattern(R"(^[^@\s]+@[^@\s]+\.[^@\s]+$)",
                                            QRegularExpression::UseUnicodePropertiesOption);
    return pattern.match(text).hasMatch();
}

} // namespace

void FeedbackDialog::open() {
    statusMessage = QString();
    isPresented = true;
}

void FeedbackDialog::cancel() {
    if (!isSending)
        isPresented = false;
}

void FeedbackDialog::submit(const QString &name, const QString &email, const QString &comment) {
    if (isSending)
        return;
    const Feedback feedback{name.trimmed(), email.trimmed(), comment.trimmed()};
    if (feedback.name.isEmpty())
        return refuse("name", "Please enter your name.");
    if (!isEmailAddress(feedback.email))
        return refuse("email", "Please enter a valid email address.");
    if (feedback.comment.isEmpty())
        return refuse("comment", "Please add a comment.");

    statusMessage = QString();
    isSending = true;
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
    closing = clock.after(outcomeDuration, main, [this] {
        isSending = false;
        isPresented = false;
    });
}
