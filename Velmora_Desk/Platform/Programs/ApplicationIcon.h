#pragma once

#include <QImage>

// The icon of an application, at most `size` pixels wide and high. `name` is what its desktop entry gives: a name of
// the icon theme, or a file. Whatever has none gets the picture of an unknown application. Usable from any thread.
QImage applicationIcon(const QString &name, int size);
