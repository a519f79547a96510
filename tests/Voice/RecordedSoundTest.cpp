/*
 * Checks how 16-bit sound becomes samples, how windows are cut from it and where it stops growing.
 */
#include "Voice/RecordedSound.h"
#include "support/CapturedLog.h"

#include <gtest/gtest.h>

TEST(RecordedSound, IsReadWhereverTheRunsOfBytesEnd) {
    RecordedSound sound;
    // Joined, the bytes are ff7f 0080 0000 ffff, low byte first: 32767, -32768, 0 and -1, each
    // divided by 32767.
    for (const char *run : {"ff", "7f0080", "00", "00ff", "ff"})
        sound.appendPCM(QByteArray::fromHex(run));
    EXPECT_EQ(sound.samples, std::vector({1.0f, -32768 / 32767.0f, 0.0f, -1 / 32767.0f}));
}

TEST(RecordedSound, IsCutIntoOverlappingWindows) {
    RecordedSound sound;
    const auto append = [&](int count) { sound.appendPCM(QByteArray(2 * count, 0)); };
    const auto windows = [&] {
        QList<ptrdiff_t> begins;
        while (const auto window = sound.takeWindow()) {
            EXPECT_EQ(window->size(), 128'000u);
            begins += window->data() - sound.samples.data();
        }
        return begins;
    };
    append(127'999);
    EXPECT_EQ(windows(), QList<ptrdiff_t>());
    append(1);
    EXPECT_EQ(windows(), QList<ptrdiff_t>({0}));
    // Makes 396,000 samples. Windows begin every 96,000, so they share 32,000; one at 288,000
    // would need 416,000.
    append(300'000 - 32'000);
    EXPECT_EQ(windows(), QList<ptrdiff_t>({96'000, 192'000}));
}

TEST(RecordedSound, KeepsTheFirstHour) {
    CapturedLog log;
    RecordedSound sound;
    const QByteArray minute(60 * 16'000 * 2, 1);
    // The three extra bytes split a sample between runs. The limit is passed in the 60th run, and
    // the later ones add no second line to the log.
    for (int count = 0; count < 62; ++count)
        sound.appendPCM(minute + "odd");
    EXPECT_EQ(sound.samples.size(), 3600 * 16'000u);
    EXPECT_EQ(log.take().size(), 1);
}
