#pragma once

// Whether the desktop blends windows with what lies below them. Elsewhere, whatever is translucent turns out black.
bool canBlendWindows();
