#pragma once

#include "State/Preferences.h"

#include <stop_token>

// Finds out whether a speech model can be loaded. A damaged one may end the process that loads it, or fill the memory:
// so before the program loads a file that it doesn't know, another process of it does.
namespace ModelTrial {

// Takes as long as loading it, but a file that has passed is remembered: in `preferences`, by its name, ".part" or not.
// Usable from any thread.
bool isPassed(const QString &modelPath, Preferences &preferences, std::stop_token stop = {});
// Whether this file, as it is now, has failed the last time. Returns at once.
bool isRefused(const QString &modelPath, const Preferences &preferences);

// The program's first argument in that process, before the model's path; and all that it does there.
constexpr auto argument = "--try-speech-model";
[[noreturn]] void run(const char *modelPath);

} // namespace ModelTrial
