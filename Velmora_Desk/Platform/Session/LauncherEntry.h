#pragma once

#include <QString>

// The entry by which the desktop's launcher shows the program with its icon, opens its window, and quits it.
namespace LauncherEntry {

inline constexpr auto identifier = "velmora-desk";
inline constexpr auto name = "Velmora Desk";
inline constexpr auto icon = ":/images/velmora_desk.svg";

// Writes the entry and its icon where they are not up to date. Empty on success, else the reason.
QString add();

// An entry's line that starts the program that is running now, with this argument if there is one.
QByteArray execLine(const QByteArray &argument = {});

} // namespace LauncherEntry
