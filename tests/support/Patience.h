#pragma once

#include <chrono>

// What a program on a busy machine may take for its next step.
constexpr std::chrono::duration<double> patience = std::chrono::seconds(45);
