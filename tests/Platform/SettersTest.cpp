/*
 * The setters run against a fake sound output and a fake display, and both the value that arrives
 * and the exact log lines are compared. CapturedLog comes first in each test, and take() at the
 * end checks all messages in order.
 */
#include "support/CapturedLog.h"
#include "support/TestDisplay.h"
#include "support/TestSound.h"

#include <gtest/gtest.h>

namespace {

const std::error_code refusal = std::make_error_code(std::errc::permission_denied);

} // namespace

TEST(Setters, SetThePercentsWithinTheirBounds) {
    CapturedLog log;
    TestSoundOutput output;
    TestDisplay display;
    setSystemOutputVolume(output, 120);
    setSystemOutputMute(output, true);
    setDisplayBrightness(display, -5);
    EXPECT_EQ(output.level, 1.f);
    EXPECT_TRUE(output.muted);
    EXPECT_EQ(display.level, 0.f);
    // The log keeps the percentage asked for, while the device gets the bounded one: 120 arrives
    // as 1 and -5 as 0.
    EXPECT_EQ(log.take(),
              QList<QByteArray>({"✅ System volume set via VirtualMaster to 120.0%", "✅ System mute set to true",
                                 "✅ Brightness set to -5.0% via DisplayServices"}));
}

TEST(Setters, SayWhenTheDesktopRefuses) {
    CapturedLog log;
    TestSoundOutput output;
    output.refusal = refusal;
    setSystemOutputVolume(output, 70);
    setSystemOutputMute(output, true);
    // Without a level the output counts as missing, and this is reported instead of the refusal
    // that is still set.
    output.level.reset();
    setSystemOutputVolume(output, 70);
    TestDisplay display;
    display.refusal = refusal;
    setDisplayBrightness(display, 70);
    EXPECT_EQ(log.take(), QList<QByteArray>({"⚠️ VirtualMaster set failed: 13", "❌ Error setting system mute: 13",
                                             "❌ No default output device", "❌ All brightness methods failed"}));
}
