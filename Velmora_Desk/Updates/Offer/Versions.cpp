#include "Updates/Offer/Versions.h"

#include "Base/Log.h"

#include <QRegularExpression>

#include <algorithm>

bool isVersionMissing(const QString &version) {
    const QString text = version.trimmed();
    return text.isEmpty() || text.compare("unknown", Qt::CaseInsensitive) == 0;
}

std::optional<QList<qint64>> parseVersion(const QString &version) {
    static const QRegularExpression form(R"(\A\+?[0-9]+(\.\+?[0-9]+){1,3}\z)");
    const QString text = version.trimmed();
    if (!form.match(text).hasMatch())
        return std::nullopt;
    QList<qint64> numbers;
    for (const QString &piece : text.split('.')) {
        bool fits;
        numbers += piece.toLongLong(&fits);
        if (!fits)
            return std::nullopt;
    }
    return numbers;
}

bool isNewVersion(const QString &latest, const QString &current, const QString &label) {
    const auto skip = [&](const auto &...why) {
        logLine("#####-----ForceUpdateDialogView----IsNewVersion[", label, "]: ", why..., ", skipping");
        return false;
    };
    if (isVersionMissing(current))
        return skip("current version empty/unknown");
    auto installed = parseVersion(current), published = parseVersion(latest);
    if (!installed)
        return skip("current '", current, "' invalid");
    if (!published)
        return skip("latest '", latest, "' invalid");
    installed->resize(4, 0);
    published->resize(4, 0);
    return std::ranges::lexicographical_compare(*installed, *published);
}
