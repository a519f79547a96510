#pragma once

#include "Models/Applications.h"
#include "Models/Shortcuts.h"

// The shortcuts that the program knows of an application; none for most.
QList<ShortcutData> loadShortcut(const QString &applicationName);

// The shortcuts with which an application of the catalogue begins.
QList<ShortcutType> defaultShortcuts(const ApplicationData &application);

QList<ShortcutType> referencesTo(const QList<ShortcutData> &shortcuts);
// The shortcuts that the references stand for, in their order. A reference to none of `known` is left out.
QList<ShortcutData> resolve(const QList<ShortcutType> &references, const QList<ShortcutData> &known);
