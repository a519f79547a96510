#pragma once

#include "Models/Applications.h"
#include "Models/Shortcuts.h"

// Those that the program knows of an application. Most have none.
QList<ShortcutData> loadShortcut(const QString &applicationName);

// Those that an application of the catalogue begins with.
QList<ShortcutType> defaultShortcuts(const ApplicationData &application);

QList<ShortcutType> referencesTo(const QList<ShortcutData> &shortcuts);
// What the references mean, in their order. One that means none of `known` is left out.
QList<ShortcutData> resolve(const QList<ShortcutType> &references, const QList<ShortcutData> &known);
