#include "Base/Names.h"

#include "Base/Text.h"

#include <QRegularExpression>

bool areAlike(const QString &left, const QString &right) {
    static const QRegularExpression others("[^\\p{L}\\p{M}\\p{N}]+");
    const auto wordsOf = [](const QString &name) { return foldedName(name).replace(others, " ").trimmed(); };
    const QString a = wordsOf(left), b = wordsOf(right);
    const auto holds = [](const QString &whole, const QString &part) {
        return QString(u' ' + whole + u' ').contains(u' ' + part + u' ');
    };
    return !a.isEmpty() && !b.isEmpty() && (holds(a, b) || holds(b, a));
}
