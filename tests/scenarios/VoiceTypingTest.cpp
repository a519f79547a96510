/*
 * Plays recordings to the whole program through a virtual device and checks what it writes into
 * the text field of another program. A scenario sends a start marker, sound and mostly a stop
 * marker. While the recording is open a preview stands in the field, with a space at its end, and
 * after the stop the final text without that space replaces it. The scenarios then disturb this:
 * the editor corrects the preview, the person types or quits, the cable is pulled, or another
 * window comes to the front.
 */
#include "device/AnsweringDevice.h"
#include "Platform/X11Connection.h"
#include "Program.h"
#include "support/OtherProgram.h"
#include "Voice/Speech.h"

#include <gtest/gtest.h>

namespace {

const QByteArray start = Speech::startMarker + '\n', stop = Speech::stopMarker + '\n';

} // namespace

// The whole program, a person who talks to the device, and the text field that they look at.
class VoiceTypingTest : public testing::Test {
protected:
    // The order counts: the program must have greeted the device before the editor opens, so that
    // the change of focus is reported to it. The editor is optional only so that it can start this
    // late.
    VoiceTypingTest() {
        program.installSpeech();
        program.makeProfile("Alice");
        device.plug();
        program.start({"--at-login"});
        EXPECT_TRUE(device.expect("DateTimeData"));
        editor.emplace("editor");
        EXPECT_TRUE(device.expect(R"("openKeyboard":true)")) << "the text field has the focus";
    }

    // Sends this faster than anybody speaks, in runs of odd sizes.
    void send(QByteArray bytes) {
        // The sizes run 1, 9, 65, 457, 3201, 2398 and so on, so markers and samples are torn apart
        // at changing places. The last run is cut to what is left.
        for (int size = 1; !bytes.isEmpty(); size = (size * 7 + 2) % 20'011) {
            device.send(bytes.first(std::min<qsizetype>(size, bytes.size())));
            bytes.remove(0, size);
        }
    }

    testing::AssertionResult shows(
        const QString &text, const std::function<void()> &meanwhile = [] {}) {
        // Compares the whole text, so anything left over or doubled fails. `meanwhile` runs before
        // each look.
        const auto isShown = [&] {
            meanwhile();
            return editor->text() == text;
        };
        if (eventually(isShown))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "It shows: " << editor->text().toStdString();
    }
    // While the microphone is open, and so sends on: a recording that falls silent ends by itself.
    testing::AssertionResult previews(const QString &text) {
        // `eventually` looks about every 40 ms, and each look sends 0.04 s of silence, so the
        // sound flows at about the speed of a real microphone.
        return shows(text, [this] { device.send(Speech::silence(0.04)); });
    }

    VirtualBus bus;
    AnsweringDevice device{bus, "D1", {.isInStep = true}};
    Program program;
    std::optional<OtherProgram> editor;
};

TEST_F(VoiceTypingTest, PutsWhatIsSaidIntoTheTextFieldInFront) {
    // The second round shows that a new recording goes behind the former text and leaves it alone.
    for (const QString text : {"hello world", "hello worldhello world"}) {
        send(start + Speech::silence(1) + Speech::phrase("hello") + Speech::silence(7));
        EXPECT_TRUE(previews(text + " "));
        send(Speech::silence(0.1) + stop);
        EXPECT_TRUE(device.expect("isAudioReceived"));
        EXPECT_TRUE(shows(text));
        EXPECT_TRUE(device.expect("HEARTBEAT_FROM_MAC"));
    }
    EXPECT_TRUE(program.quit());
}

TEST_F(VoiceTypingTest, TakesBackWhatTheEditorHasMadeOfThePreview) {
    // The program types 12 characters, "hello world ", and the editor makes "hi " of them, which
    // is 3. Erasing 12 would also take 9 from the person's own words.
    editor->tell(R"(correct "hello world " to "hi ")");
    QProcess::execute("xdotool", {"type", "my own important words "});
    ASSERT_TRUE(shows("my own important words "));
    send(start + Speech::silence(1) + Speech::phrase("hello") + Speech::silence(7));
    EXPECT_TRUE(previews("my own important words hi "));
    send(stop);
    EXPECT_TRUE(shows("my own important words hello world"));
    EXPECT_TRUE(program.quit());
}

TEST_F(VoiceTypingTest, PastesTwoTextsThatFollowCloselyInTheirOrder) {
    // Nothing is awaited between the two recordings, and the second is the shorter one, so it must
    // not overtake the first.
    send(start + Speech::silence(1) + Speech::phrase("report") + Speech::silence(7) + stop);
    send(start + Speech::silence(1) + Speech::phrase("hello") + Speech::silence(1) + stop);
    EXPECT_TRUE(shows("send the report todayhello world"));
    EXPECT_TRUE(program.quit());
}

TEST_F(VoiceTypingTest, LeavesNothingOfARecordingWhenTheCableIsPulled) {
    send(start + Speech::silence(1) + Speech::phrase("hello") + Speech::silence(7));
    EXPECT_TRUE(previews("hello world "));
    send(stop);
    EXPECT_TRUE(shows("hello world"));
    // Measured after a complete dictation, so that the memory the engine needs is not taken for
    // sound that was kept.
    const qsizetype before = program.memory(); // with the engine in it
    send(start + Speech::silence(1) + Speech::phrase("hello") + Speech::silence(900));
    // A part of the preview is enough here: the point is only that the cable is pulled while
    // something unfinished stands in the field.
    EXPECT_TRUE(eventually([&] { return editor->text().startsWith("hello worldhell"); }));
    EXPECT_TRUE(eventually([&] { return program.memory() > before + 40'000'000; })) << "all of the sound has come";
    device.unplug();
    EXPECT_TRUE(shows("hello world"));
    // Above 40 MB of growth proved that the sound was held. Less than 20 MB over the start proves
    // that it was let go.
    EXPECT_TRUE(eventually([&] { return program.memory() < before + 20'000'000; })) << program.memory() - before;
    EXPECT_TRUE(program.quit());
}

TEST_F(VoiceTypingTest, TakesThePreviewBackWhenThePersonQuits) {
    send(start + Speech::silence(1) + Speech::phrase("hello") + Speech::silence(7));
    EXPECT_TRUE(previews("hello world "));
    EXPECT_TRUE(program.quit());
    EXPECT_TRUE(shows(""));
}

TEST_F(VoiceTypingTest, KeepsWhatThePersonWritesMeanwhile) {
    send(start + Speech::silence(1) + Speech::phrase("hello") + Speech::silence(7));
    ASSERT_TRUE(previews("hello world "));
    // Puts "ok" behind the preview and the cursor at the very beginning. The preview can no longer
    // be taken back from the cursor, so the field has to stay as it is.
    QProcess::execute("xdotool", {"key", "o", "k", "Home"});
    send(stop);
    EXPECT_TRUE(device.expect("isAudioReceived"));
    EXPECT_TRUE(shows("hello world ok")) << "the text is on the clipboard";

    // Real speech models take seconds for any text, this one only for a long one.
    send(start + Speech::silence(1) + Speech::phrase("report") + Speech::silence(500) + stop);
    // Fifteen characters at 100 ms each keep the person typing for about 1.5 s while the long
    // recording is recognised. The text must wait for the end of that and then go in at the
    // cursor, before "hello world ok".
    QProcess::execute("xdotool", {"type", "--delay", "100", "They write on: "});
    EXPECT_TRUE(shows("They write on: send the report todayhello world ok"));
    EXPECT_TRUE(program.quit());
}

TEST_F(VoiceTypingTest, ErasesNothingInAnotherProgram) {
    send(start + Speech::silence(1) + Speech::phrase("hello") + Speech::silence(7));
    EXPECT_TRUE(previews("hello world "));
    {
        // The block ends the other program, which gives the focus back to the editor for the check
        // after it.
        OtherProgram other("other");
        const X11Connection x11;
        // The stop must not be sent before the other window really is in front, or the text would
        // rightly go to the editor.
        ASSERT_TRUE(
            eventually([&] { return x11.numbers(x11.frontWindow(), "_NET_WM_PID").value(0) == other.processId(); }));
        send(stop);
        EXPECT_TRUE(device.expect("isAudioReceived"));
        EXPECT_EQ(other.text(), "");
    }
    EXPECT_TRUE(shows("hello world")) << "the other has come and gone by itself";
    EXPECT_TRUE(program.quit());
}
