#include "Voice/Transcript.h"

#include "Base/Text.h"

#include <QRegularExpression>

QString mergePartialText(const QString &committedText, const QString &windowText) {
    const QString committed = committedText.trimmed(), window = windowText.trimmed();
    if (!window.toLower().startsWith(committed.toLower()))
        return window;
    static const QRegularExpression outerBlanks("^\\h+|\\h+$");
    return charactersOf(window).mid(charactersOf(committed).size()).join("").remove(outerBlanks);
}

QString cleanTranscript(const QString &text) {
    return QString(text).remove("[BLANK_AUDIO]", Qt::CaseInsensitive).simplified();
}
