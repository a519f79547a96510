#include "Base/Text.h"

#include <QTextBoundaryFinder>

QString foldedName(const QString &name) {
    QString text = name.trimmed().normalized(QString::NormalizationForm_D);
    // Only the accents of Latin, Greek and Cyrillic letters: in other scripts a mark makes another word.
    text.removeIf([](QChar character) { return character >= u'\u0300' && character <= u'\u036f'; });
    return text.toCaseFolded();
}

bool isPlainFileName(const QString &name) {
    return !name.isEmpty() && name != "." && name != ".." && !name.contains(u'/') && !name.contains(QChar::Null) &&
           name.toUtf8().size() <= 200;
}

QStringList charactersOf(const QString &text) {
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    QStringList characters;
    for (qsizetype begin = 0, end; (end = finder.toNextBoundary()) > 0; begin = end)
        characters += text.sliced(begin, end - begin);
    return characters;
}

QByteArray uuidText(const QUuid &id) { return id.toByteArray(QUuid::WithoutBraces).toUpper(); }
