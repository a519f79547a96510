#pragma once

#include "Platform/Windows/Copied.h"

#include <QClipboard>

// The property in which this process, and no other, is given what it reads.
QByteArray selectionLetterBox();

// The text that was copied, or that is selected, in any program. Empty when it is no text, more than a megabyte, or
// marked as a secret, or with `except`. Waits for that program, which may be this one: never on the main thread.
QString readSelection(QClipboard::Mode mode, const char *except = secrecyHint);

// What was copied, whatever it is. None when it can't be had whole. Waits like the above.
std::optional<Copied> readClipboard();
