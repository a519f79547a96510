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

// Also pictures, which stand for themselves in a text.
qsizetype countSigns(const QString &text) {
    return std::ranges::count_if(text,
                                 [](QChar character) { return !character.isLetterOrNumber() && !character.isSpace(); });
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
    const QString before = cleanTranscript(standing);
    const QList<Word> words = wordsOf(text), wordsBefore = wordsOf(before);
    const std::vector<int> differences = differencesOfBeginnings(wordsBefore, words);
    const qsizetype count = std::ranges::min_element(differences) - differences.begin();
    if (count == words.size())
        return {};
    const QString missing = text.sliced(count == 0 ? 0 : words[count].begin);
    if (standing.back().isSpace())
        return missing;
    const QString lastWord = wordsBefore.isEmpty() ? QString() : before.sliced(wordsBefore.last().begin);
    const bool isCut = !lastWord.isEmpty() && missing.startsWith(lastWord, Qt::CaseInsensitive);
    return isCut ? missing.sliced(lastWord.size()) : ' ' + missing;
}

bool isLeftOf(const QString &preview, const QString &standing) {
    if (countSigns(standing) > countSigns(preview))
        return false;
    const QList<Word> words = wordsOf(preview), left = wordsOf(standing);
    qsizetype next = 0;
    for (const Word &word : left) {
        const bool mayBeCut = &word == &left.last() && !standing.back().isSpace();
        const auto isSame = [&](const Word &other) {
            return mayBeCut ? other.folded.startsWith(word.folded) : other == word;
        };
        while (next < words.size() && !isSame(words[next]))
            ++next;
        if (next++ == words.size())
            return false;
    }
    return next == left.size() || 2 * left.size() >= words.size();
}

QString cleanTranscript(const QString &text) {
    return QString(text).remove("[BLANK_AUDIO]", Qt::CaseInsensitive).simplified();
}
