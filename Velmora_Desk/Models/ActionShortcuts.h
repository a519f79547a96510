#pragma once

#include <QList>
#include <QString>

// What a step of a rapid task does, in its two forms. A key shortcut is written in key codes for a Mac ("55+8") and in
// key names for Windows ("CTRL + C"); applications and system functions have a name for each.
struct ActionShortcuts {
    QString mac;
    QString windows;
};

// Both forms of what a step of this type does, trimmed: one that is missing or does not fit is made from the other.
ActionShortcuts deriveActionShortcuts(const QString &actionType, const QString &mac, const QString &windows);

// The other form of a key shortcut or system function; empty when there is none.
QString windowsShortcutToMac(const QString &shortcut);
QString macShortcutToWindows(const QString &shortcut);

// Whether a text is a key shortcut in its Mac form: key codes joined by "+".
bool isKeyCodeShortcut(const QString &text);

// The key codes of such a shortcut; what is no key code is left out.
QList<quint16> keyCodesOf(const QString &shortcut);

// The application that a step's name, such as "Open Notes", speaks of.
QString applicationNameFromActionName(const QString &actionName);
