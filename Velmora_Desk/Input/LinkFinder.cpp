#include "Input/LinkFinder.h"

#include <QRegularExpression>

std::optional<QUrl> linkIn(const QString &text) {
    // A bare name needs an ending that people know, or else every "file.txt" would be one.
    static const QRegularExpression link(
        R"(^(?:https?://[^\s<>"]+|)"
        R"((?:www\.[\w-]+(?:\.[\w-]+)+|(?:[\w-]+\.)+)"
        R"((?:com|org|net|edu|gov|info|biz|io|ai|app|dev|co|me|tv|eu|uk|de|fr|es|it|nl|be|ch|at|dk|se|no|fi|pl|cz|pt|)"
        R"(ie|gr|ru|ua|tr|in|cn|jp|kr|au|nz|ca|us|br|mx|ar|za))(?::\d+)?(?:[/?#][^\s<>"]*)?)$)",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    if (!link.match(text).hasMatch())
        return std::nullopt;
    static const QRegularExpression scheme("^https?://", QRegularExpression::CaseInsensitiveOption);
    // Without a scheme, QUrl would take "example.com/page" for a path and find no host.
    const QUrl url(scheme.match(text).hasMatch() ? text : "http://" + text);
    return url.isValid() && !url.host().isEmpty() ? std::optional(url) : std::nullopt;
}
