#pragma once

#include <xkbcommon/xkbcommon.h>

#include <optional>

// Which of the person's keyboard layouts is in use in a Wayland session, by its number in the keymap. The X display
// hears of a change only while an X11 window has the keyboard. None where the desktop doesn't tell. Waits for the
// answer.
std::optional<xkb_layout_index_t> layoutInUse();
