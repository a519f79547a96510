/*
 * Cuts a stream of bytes into runs at many places and checks that lines, pictures and sound come
 * out whole. The receiver reads lines until one of them changes what follows: the line handler
 * announces a picture of a given size or opens the recording, while the receiver is still working
 * on the same bytes. During a recording, messages may stand between the sound bytes and must be
 * picked out without losing or adding a byte of sound.
 */
#include "Link/ReceivedBytes.h"
#include "RecordedAudio.h"
#include "support/CapturedLog.h"

#include <gtest/gtest.h>

namespace {

const QByteArray stop = R"({"method":"create","dataType":"AudioDataModel","audioDataModel":{"isAudioData":false}})";

// "IMAGE n" announces a picture of n bytes, "AUDIO" a recording.
class ReceivedBytesTest : public testing::Test {
protected:
    void handleLine(const QByteArray &line) {
        if (line.startsWith("IMAGE "))
            received.expectImage(line.mid(6).toLongLong(), true);
        else if (line == "AUDIO")
            audio.isOpen = true;
        else
            taken += line;
    }

    CapturedLog log;
    RecordedAudio audio;
    QList<QByteArray> taken; // lines and pictures
    ReceivedBytes received{audio, [this](const QByteArray &line) { handleLine(line); },
                           [this](const QByteArray &image) { taken += "image:" + image; }};
};

} // namespace

TEST_F(ReceivedBytesTest, FindsEverythingWhereverTheRunsAreCut) {
    // The sound holds zeros, braces and part of a stop message, so that it resembles the texts it
    // must be told from. Its size is passed on because a zero inside would otherwise end it early.
    constexpr char samples[] = "\x01{\"\x00{{\"isAudioData\":false}\xfe{{\"a\":{}"; // and its closing zero
    const QByteArray sound(samples, sizeof samples);
    const QByteArray beat = "HEARTBEAT_FROM_ANDROID", move = R"({"dataType":"MouseData","value":{}})";
    // "third" follows the five bytes of the picture without a line break, and the messages within
    // the sound follow it directly as well.
    const QByteArray all = "first\n\r\n\nsecond\r\n\xff\xfe\nIMAGE 5\n{\n\n\n}third\nAUDIO\n" + beat + '\n' + sound +
                           move + '\n' + sound + stop + "\nlast\n";
    // Empty lines and the line of invalid text are left out, and a carriage return is cut off.
    const QList<QByteArray> expected = {"first", "second", "image:{\n\n\n}", "third", beat, move, stop, "last"};

    // The receiver is not reset between rounds, so each one also needs the round before to have
    // ended ready for a new line. The middle run is empty when both cuts fall together.
    for (qsizetype first = 0; first <= all.size(); ++first)
        for (const qsizetype second : {first, first + 1, first + 7}) {
            taken.clear();
            audio.sound.clear();
            received.processReceivedBytes(all.first(first));
            received.processReceivedBytes(all.mid(first, second - first));
            received.processReceivedBytes(all.mid(second));
            ASSERT_EQ(taken, expected) << first << ", " << second;
            ASSERT_EQ(audio.sound.toHex(), sound.repeated(2).toHex()) << first << ", " << second;
        }
}

TEST_F(ReceivedBytesTest, KeepsNoSoundBackThatOnlyLooksLikeAText) {
    audio.isOpen = true;
    received.processReceivedBytes("AUDIO\n{\"" + QByteArray(2000, 'x'));
    // The line "AUDIO" is no sound: two bytes and the 2000 after them are. They must arrive at
    // once, though they begin like a message.
    EXPECT_EQ(audio.sound.size(), 2002);
    received.processReceivedBytes(R"({"dataType":"MouseData"}, HEARTBEAT )");
    // All 36 bytes count as sound, since the object is not followed by a line break.
    EXPECT_EQ(audio.sound.size(), 2002 + 36);
}

TEST_F(ReceivedBytesTest, LeavesOutALineThatIsTooLong) {
    const QByteArray run(1 << 20, 'x');
    for (int runs = 0; runs < 9; ++runs)
        received.processReceivedBytes(run);
    // Nine runs of 1 MiB came without a line break. The tail up to the next break belongs to the
    // same line and goes with it.
    received.processReceivedBytes("the rest\nshort\n");
    EXPECT_EQ(taken, QList<QByteArray>({"short"}));
}

TEST_F(ReceivedBytesTest, BeginsWithALineAfterAReset) {
    // The three beginnings leave off within a line, after 4 of 9 picture bytes, and within a
    // recording.
    for (const char *unfinished : {"half a li", "IMAGE 9\nhalf", "AUDIO\n\x01\x02"}) {
        received.processReceivedBytes(unfinished);
        received.resetRxState();
        received.processReceivedBytes("whole\n");
    }
    EXPECT_EQ(taken, QList<QByteArray>({"whole", "whole", "whole"}));
    // A reset cancels the audio in all three rounds, even where no recording was open.
    EXPECT_EQ(audio.cancelled, 3);
    EXPECT_EQ(log.take().last(), "#####-----UsbConnectionManager----🔄 [RX STATE] Reset — ready for next transfer");
}
