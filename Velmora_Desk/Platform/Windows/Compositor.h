#pragma once

// Whether the desktop blends windows with what lies below them. Elsewhere, whatever is translucent turns out black.
bool canBlendWindows();

// Whether this is a Wayland session. X11 programs, and this is one, see and reach only each other there.
bool isWaylandSession();

// Whether that is one of KDE, which has its own ways there.
bool isKWin();

// Whether GNOME's overview is open, with which each of its sessions begins: windows get no keyboard there. Never on the
// main thread.
bool isOverviewOpen();

// Closes it. For whoever brings a window to the front.
void leaveOverview();
