#pragma once

#include <QString>

// What a window of the recording adds to the text that stands in the preview already.
QString mergePartialText(const QString &committedText, const QString &windowText);

// What of the text is missing where `standing` stands already, an earlier understanding of the same words. It goes on
// within a last word that was cut off; one that was understood otherwise is missing too.
QString textAfter(const QString &standing, const QString &text);

// Whether somebody has only erased words of the preview, so that all that stands there is still part of it. A few words
// out of the midst of many may be their own.
bool isLeftOf(const QString &preview, const QString &standing);

// The final text as it is pasted: without the engine's marks for silence, and with single blanks.
QString cleanTranscript(const QString &text);
