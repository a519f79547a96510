#pragma once

#include <QString>

// The entry by which the desktop starts the program at login.
namespace LoginItem {

enum class Status { notRegistered, enabled, requiresApproval };

// requiresApproval: the person has switched the entry off, and only they can switch it on again.
Status status();

// Writes the entry, for the program that is running now. Empty on success, else the reason.
QString add();

// The argument with which the entry starts the program.
inline constexpr auto argument = "--at-login";

} // namespace LoginItem
