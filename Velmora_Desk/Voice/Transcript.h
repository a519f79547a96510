#pragma once

#include <QString>

// What a window of the recording adds to the text that stands in the preview already.
QString mergePartialText(const QString &committedText, const QString &windowText);

// What of the text is missing where `standing` stands already, an earlier understanding of the same words. A last word
// that was cut off or understood otherwise is missing too.
QString textAfter(const QString &standing, const QString &text);

// The final text as it is pasted: without the engine's marks for silence, and with single blanks.
QString cleanTranscript(const QString &text);
