#pragma once

// Starts this program anew through with-desktop, unless it runs there already: its pointer and keyboard are never those
// of the person who has started it.
extern "C" void enterOwnDesktop(char **arguments);
