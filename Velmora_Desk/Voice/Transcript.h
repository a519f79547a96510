#pragma once

#include <QString>

// What a window of the recording adds to the text that stands in the preview already.
QString mergePartialText(const QString &committedText, const QString &windowText);

// The final text as it is pasted: without the engine's marks for silence, and with single blanks.
QString cleanTranscript(const QString &text);
