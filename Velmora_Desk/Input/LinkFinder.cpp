#include "Input/LinkFinder.h"

#include <QRegularExpression>

std::optional<QUrl> firstLinkIn(const QString &text) {
    // A bare name needs an ending that people know, or else every "file.txt" would be one.
    static const QRegularExpression link(
        R"((?<![\w@.-])(https?://[^\s<>"]+|)"
        R"((?:www\.[\w-]+(?:\.[\w-]+)+|(?:[\w-]+\.)+)"
        R"((?:com|org|net|edu|gov|info|biz|io|ai|app|dev|co|me|tv|eu|uk|de|fr|es|it|nl|be|ch|at|dk|se|no|fi|pl|cz|pt|)"
        R"(ie|gr|ru|ua|tr|in|cn|jp|kr|au|nz|ca|us|br|mx|ar|za))(?![\w@-]|\.\w)(?::\d+)?(?:[/?#][^\s<>"]*)?))",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    QString address = link.match(text).captured(1);
    while (!address.isEmpty() && QStringView(u".,;:!?)]}'").contains(address.back()))
        address.chop(1);
    static const QRegularExpression scheme("^https?://", QRegularExpression::CaseInsensitiveOption);
    const QUrl url(scheme.match(address).hasMatch() ? address : "http://" + address);
    return url.isValid() && !url.host().isEmpty() ? std::optional(url) : std::nullopt;
}
