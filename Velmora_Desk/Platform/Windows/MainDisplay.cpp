/*
 * Scales percents to 0 to 1 and clamps them, so 150 sets 1, then logs the outcome.
 */
#include "Platform/Windows/MainDisplay.h"

#include "Base/Log.h"

#include <algorithm>

void setDisplayBrightness(MainDisplay &display, float percent) {
    if (display.setBrightness(std::clamp(percent / 100, 0.f, 1.f)))
        return logLine("❌ All brightness methods failed");
    logLine("✅ Brightness set to ", percent, "% via DisplayServices");
}
