#include "Voice/RecordedSound.h"
#include "support/CapturedLog.h"

#include <gtest/gtest.h>

TEST(RecordedSound, IsReadWhereverTheRunsOfBytesEnd) {
    RecordedSound sound;
    for (const char *run : {"ff", "7f0080", "00", "00ff", "ff"})
        sound.appendPCM(QByteArray::fromHex(run));
    EXPECT_EQ(sound.samples, Samples({1, -32768 / 32767.0f, 0, -1 / 32767.0f}));
}

TEST(RecordedSound, IsCutIntoOverlappingWindows) {
    RecordedSound sound;
    const auto append = [&](int count) {
        QByteArray pcm;
        for (int index = 0; index < count; ++index)
            pcm += QByteArray(1, 0) + char((sound.samples.size() + index) / 32'000); // two seconds of each value
        sound.appendPCM(pcm);
    };
    append(127'999);
    EXPECT_FALSE(sound.takeWindow());
    append(1);
    EXPECT_EQ(sound.takeWindow(), Samples(sound.samples.begin(), sound.samples.end()));
    append(300'000 - 32'000);
    EXPECT_EQ(sound.takeWindow(), Samples(sound.samples.begin() + 96'000, sound.samples.begin() + 224'000));
    EXPECT_EQ(sound.takeWindow(), Samples(sound.samples.begin() + 192'000, sound.samples.begin() + 320'000));
    EXPECT_FALSE(sound.takeWindow());
}

TEST(RecordedSound, KeepsTheFirstHour) {
    CapturedLog log;
    RecordedSound sound;
    const QByteArray minute(60 * 16'000 * 2, 1);
    for (int count = 0; count < 62; ++count)
        sound.appendPCM(minute + "odd");
    EXPECT_EQ(sound.samples.size(), 3600 * 16'000u);
    EXPECT_EQ(log.take().size(), 1);
}
