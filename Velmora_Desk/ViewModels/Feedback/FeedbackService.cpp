/*
 * Builds a plain-text mail from a person's feedback and posts it as JSON to the mail service in
 * the settings. The settings are read anew for each call, so a change takes effect without a
 * restart. The outcome reaches the caller through `done`, either at once or when the reply
 * arrives.
 */
#include "ViewModels/Feedback/FeedbackService.h"

#include "Base/Log.h"
#include "Platform/Network/WebClient.h"
#include "State/InstallationSettings.h"

#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QLocale>
#include <QRegularExpression>

namespace {

constexpr auto name = "###---FeedbackService---";

struct MailService {
    QString address, key, sender, recipient;
};

// None as soon as one of its settings is missing.
std::optional<MailService> mailServiceIn(const InstallationSettings &settings) {
    MailService service;
    const auto read = [&](QString &value, const char *key) {
        value = settings.text(key, "sending feedback");
        return !value.isEmpty();
    };
    // The chain stops at the first empty value, so settings after it are not read.
    const bool isComplete = read(service.address, "mailServiceAddress") && read(service.key, "mailServiceKey") &&
                            read(service.sender, "feedbackSender") && read(service.recipient, "feedbackRecipient");
    return isComplete ? std::optional(service) : std::nullopt;
}

// As it is written in the person's country: the long form with a short month, and without the day of the week.
QString mediumDate(QDate date, const QLocale &locale) {
    // Works on the format pattern, not on the finished date: "dddd, MMMM d, yyyy" becomes "MMM d,
    // yyyy". The first alternative also takes the separators after a leading weekday but stops at
    // a quote, which begins literal text; the second takes a trailing weekday with the commas and
    // spaces before it.
    static const QRegularExpression weekday("^dddd[^dMy']*|[, ]*dddd$");
    return locale.toString(date, locale.dateFormat(QLocale::LongFormat).remove(weekday).replace("MMMM", "MMM"));
}

QString messageText(const Feedback &feedback, const QDateTime &now) {
    const QLocale locale;
    const QString version = QCoreApplication::applicationVersion();
    return QStringList{
        "Name: " + feedback.name,
        "Email: " + feedback.email,
        "Date: " + mediumDate(now.date(), locale) + ", " + locale.toString(now.time(), QLocale::ShortFormat),
        "App: Velmora (Linux) " + (version.isEmpty() ? "-" : version),
        "OS: " + QSysInfo::prettyProductName(),
        "",
        "Comment:",
        feedback.comment,
    }
        .join('\n');
}

Web::Request requestFor(const MailService &service, const Feedback &feedback, const QDateTime &now) {
    const QJsonObject mail{
        {"sender", QJsonObject{{"name", "Velmora"}, {"email", service.sender}}},
        {"to", QJsonArray{QJsonObject{{"email", service.recipient}}}},
        {"replyTo", QJsonObject{{"email", feedback.email}, {"name", feedback.name}}},
        {"subject", QString("Velmora Feedback from " + feedback.name)},
        {"textContent", messageText(feedback, now)},
    };
    // The path starts with a slash, so it replaces whatever path the configured address has;
    // scheme and host stay.
    return {.method = "POST",
            .url = QUrl(service.address).resolved(QUrl("/v3/smtp/email")),
            .headers = {{"api-key", service.key.toUtf8()},
                        {"Content-Type", "application/json"},
                        {"Accept", "application/json"}},
            .body = QJsonDocument(mail).toJson(QJsonDocument::Compact),
            .timeout = 20s};
}

} // namespace

bool FeedbackService::isSetUp() const { return mailServiceIn(settings).has_value(); }

// Without complete settings, `done(false)` runs before this method returns, so callers must be
// ready for that.
void FeedbackService::sendFeedback(const Feedback &feedback, const std::function<void(bool)> &done) {
    const std::optional<MailService> service = mailServiceIn(settings);
    if (!service)
        return done(false);
    // The callback holds its own copy of `done` and nothing of this object, so it doesn't depend
    // on the service's lifetime.
    web.send(requestFor(*service, feedback, clock.now()), [done](const Web::Reply &reply) {
        // An empty error only means that there was an answer. A refusal by the service is logged
        // here too, and `isSuccess` decides what `done` is told.
        if (reply.error.isEmpty())
            logLine(name, "Brevo ", reply.status, ": ", reply.body.isValidUtf8() ? reply.body : QByteArray());
        else
            logLine(name, "Send error: ", reply.error);
        done(reply.isSuccess());
    });
}
