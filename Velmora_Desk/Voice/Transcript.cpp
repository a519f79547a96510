#include "Voice/Transcript.h"

#include "Base/Text.h"

#include <QRegularExpression>
#include <QTextBoundaryFinder>

namespace {

struct Word {
    QString folded;
    qsizetype begin;

    bool operator==(const Word &other) const { return folded == other.folded; }
};

QList<Word> wordsOf(const QString &text) {
    QList<Word> words;
    QTextBoundaryFinder finder(QTextBoundaryFinder::Word, text);
    for (qsizetype begin = 0, end; (end = finder.toNextBoundary()) >= 0; begin = end) {
        const QString part = text.sliced(begin, end - begin);
        if (std::ranges::any_of(part, [](QChar character) { return character.isLetterOrNumber(); }))
            words.append({part.toCaseFolded(), begin});
    }
    return words;
}

} // namespace

QString mergePartialText(const QString &committedText, const QString &windowText) {
    const QString committed = committedText.trimmed(), window = windowText.trimmed();
    if (!window.toLower().startsWith(committed.toLower()))
        return window;
    static const QRegularExpression outerBlanks("^\\h+|\\h+$");
    return charactersOf(window).mid(charactersOf(committed).size()).join("").remove(outerBlanks);
}

// Finds the beginning of the text that differs from `standing` in the fewest words, and returns what follows it.
QString textAfter(const QString &standing, const QString &text) {
    if (standing.isEmpty())
        return text;
    const QList<Word> words = wordsOf(text);
    const std::vector<int> differences = differencesOfBeginnings(wordsOf(cleanTranscript(standing)), words);
    const qsizetype count = std::ranges::min_element(differences) - differences.begin();
    if (count == words.size())
        return {};
    const QString missing = text.sliced(count == 0 ? 0 : words[count].begin);
    return standing.back().isSpace() ? missing : ' ' + missing;
}

QString cleanTranscript(const QString &text) {
    return QString(text).remove("[BLANK_AUDIO]", Qt::CaseInsensitive).simplified();
}
