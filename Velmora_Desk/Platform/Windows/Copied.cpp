#include "Platform/Windows/Copied.h"

namespace {

// GTK gives the others a second character at the end of each line.
const QStringList textForms = {"UTF8_STRING", "text/plain;charset=utf-8", "text/plain", "STRING"};

// Whoever offers a picture would convert it into a dozen formats, which takes its time. GTK has odd names for some.
bool isConversion(const QString &form, const QStringList &offered) {
    const bool isPicture = form.startsWith("image/") || form == "audio/x-riff" || form.endsWith("/ico");
    return isPicture && !form.contains("svg") && form != "image/png" && offered.contains("image/png");
}

} // namespace

std::optional<Copied> readCopied(const QStringList &offered,
                                 const std::function<std::optional<QByteArray>(const QString &form)> &read) {
    QMap<QString, QString> wanted; // from the form that is kept to the one that is offered
    for (const QString &form : offered) {
        const bool isContent = form.contains('/') && !form.startsWith("text/plain") && !isConversion(form, offered);
        if (isContent || form == secrecyHint)
            wanted.insert(form, form);
    }
    const auto text = std::ranges::find_if(textForms, [&](const QString &form) { return offered.contains(form); });
    if (text != textForms.end())
        wanted.insert("text/plain", *text);

    Copied copied;
    qsizetype size = 0;
    for (auto form = wanted.constBegin(); form != wanted.constEnd(); ++form) {
        auto content = read(form.value());
        if (content && form.key() == "text/plain" && !content->isValidUtf8()) // some hand out Latin-1 as anything
            content = QString::fromLatin1(*content).toUtf8();
        size += content ? content->size() : 0;
        if (!content || size > mostCopiedBytes)
            return std::nullopt;
        if (!content->isEmpty() || form.key() == secrecyHint) // some offer forms that they then refuse
            copied.insert(form.key(), *content);
    }
    return copied;
}
