/*
 * Plays recordings to the handler and checks what it does with the keyboard, the clipboard and the
 * device. A recording begins with control("true"), gets its sound through handleRawChunk() and
 * ends with a marker or another control message. While it lasts, the handler may type a preview;
 * at the end it erases that and pastes the final text, or hands the text over as lost if it can't
 * be written. The handler works as the test clock is advanced, so what a test does between two
 * advances happens at one moment for it.
 */
#include "Voice/AudioDataHandler.h"
#include "Base/Text.h"
#include "Observers/ObserverTest.h"
#include "Speech.h"
#include "support/TestInputEvents.h"
#include "support/TestRunningApplications.h"
#include "support/TestTextFocus.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTemporaryDir>

namespace {

using Speech::stopMarker;
constexpr auto cancelMarker = R"({"dataType":"AudioDataCancel"})";
// The tests compare this byte for byte, so the order of the keys counts too.
const QByteArray acknowledgement = R"({"method":"fileUpload","dataType":"AudioDataModel",)"
                                   R"("audioDataModel":{"userId":7,"isAudioData":false,"isAudioReceived":true}})";

// What is done with the keyboard: a word at a time, but first a single character.
QString typed(const QString &text) {
    // The single character is a probe: if the field doesn't show it, the preview goes no further.
    // "hello world " gives the entries "type h", "type ello " and "type world ", each followed by
    // one more blank as a separator.
    QString keys = "type " + text.first(1);
    for (const QString &word : text.sliced(1).split(' ', Qt::SkipEmptyParts))
        keys += " type " + word + ' ';
    return keys + ' ';
}
// One entry with a backspace for each character: "hello " takes six, its blank included.
QString erased(const QString &text) { return "type " + QString(text.size(), '\b') + ' '; }
const QString pasted = "paste hello world ";

} // namespace

// The handler is built from the other members, so it has to stay the last one. The hub, the clock,
// the log and take(), which gives what was sent to the device, come from the base class.
class AudioDataHandlerTest : public ObserverTest {
protected:
    AudioDataHandlerTest() {
        Speech::install({"ggml-tiny-q8_0.bin", "ggml-base-q8_0.bin"});
        running.set({{.name = "Editor"}}, 0);
        // Lets the handler read back what its keys have left in the field; without that it shows
        // no preview in a program like this one.
        textFocus.text = [this] { return input.field; };
        input.now = [this] { return clock.elapsed(); };
        clock.holdsPauses = true;
    }

    // The value goes into the JSON as it is, so a test can also send a number, a quoted string or
    // null.
    void control(const QByteArray &isAudioData) {
        hub.processReceivedMessage(R"({"dataType":"AudioDataModel","audioDataModel":{"isAudioData":)" + isAudioData +
                                   "}}");
    }

    void beginTalk() {
        control("true");
        clock.advance(1s);
    }

    // Eight seconds with a phrase in them.
    void say(const QString &phrase) {
        // A second has 16,000 samples of two bytes, hence 32,000 bytes. A second of silence with a
        // phrase of two makes 96,000 bytes, or 3 seconds, and 5 seconds of silence follow. The 8
        // seconds are 128,000 samples, just one window of RecordedSound, which is enough for a
        // preview.
        const QByteArray sound = Speech::silence(1) + Speech::phrase(phrase);
        handler.handleRawChunk(sound + Speech::silence(8 - sound.size() / 32'000.0));
    }

    // The same in no time for a preview.
    void sayShortly(const QString &phrase) {
        handler.handleRawChunk(Speech::silence(0.2) + Speech::phrase(phrase) + Speech::silence(1));
    }

    // Somebody talks in a window, and is in another one for so long.
    void sayAndLeave(const char *phrase, Clock::Duration absence) {
        // Setting the window stands for one that is simply there or comes by itself; goToWindow()
        // stands for a step of the person. Here they leave before the clock moves on, so the final
        // text finds them gone and has to wait.
        input.window = 1;
        control("true");
        clock.advance(2s);
        sayShortly(phrase);
        handler.handleRawChunk(stopMarker);
        input.goToWindow(2);
        clock.advance(absence);
    }

    // Somebody copies a text.
    void copy(const QString &text) {
        QGuiApplication::clipboard()->setText(text);
        // The handler's view of the clipboard may lag behind, so a test goes on only when the new
        // text has arrived there.
        EXPECT_TRUE(waitUntil([&] { return clipboard.text() == text; }));
    }

    // What has been done with the keyboard since the last call.
    QString takeKeys() { return input.take() + ' '; }

    // Empties the log, so a second call sees only what has been added since.
    bool saysInConsole(const QByteArray &text) {
        const auto lines = log.take();
        return std::ranges::any_of(lines, [&](const QByteArray &line) { return line.contains(text); });
    }

    QTemporaryDir folder;
    Preferences preferences{folder.filePath("preferences.ini")};
    TestInputEvents input;
    TestRunningApplications running;
    TestTextFocus textFocus;
    Clipboard clipboard;
    AudioDataHandler handler{hub, constants, preferences, clock, input, running, textFocus, clipboard};
};

TEST_F(AudioDataHandlerTest, TypesAPreviewAndPutsTheFinalTextInItsPlace) {
    beginTalk();
    EXPECT_TRUE(handler.isReceivingAudio());
    hub.sendDataToDevice("held");
    say("hello");
    // Enough steps of 90 ms for the first character and both words.
    clock.advance(11 * 90ms);
    EXPECT_EQ(takeKeys(), typed("hello world "));
    // What is sent to the device during a recording is held until it has ended.
    EXPECT_EQ(take(), QList<QByteArray>());

    EXPECT_TRUE(handler.handleRawChunk(stopMarker));
    EXPECT_FALSE(handler.isReceivingAudio());
    // The end comes a second time as a message, and must not lead to a second acknowledgement.
    hub.processReceivedMessage(handler.pendingStopJson());
    clock.advance(6 * 90ms);
    EXPECT_EQ(takeKeys(), erased("hello world ") + pasted);
    EXPECT_EQ(take(), QList<QByteArray>({"held", acknowledgement}));
    // What somebody has said doesn't belong in the log.
    EXPECT_FALSE(saysInConsole("hello"));

    handler.takeBackPreview();
    EXPECT_EQ(takeKeys(), " ") << "the final text stays when the program ends";
}

TEST_F(AudioDataHandlerTest, KeepsRecordingsApartThatFollowClosely) {
    beginTalk();
    say("hello");
    handler.handleRawChunk(stopMarker);
    // The next recording begins before the clock has moved, so the first one has had no preview
    // and its final text is pasted during the second.
    beginTalk();
    say("report");
    clock.advance(10s);
    EXPECT_EQ(takeKeys(), pasted + typed("send the report today "));
    // The acknowledgement of the first is held back as well, since the second recording is already
    // running; both come after its end.
    EXPECT_EQ(take(), QList<QByteArray>());
    handler.handleRawChunk(stopMarker);
    clock.advance(1s);
    EXPECT_EQ(takeKeys(), erased("send the report today ") + "paste send the report today ");
    EXPECT_EQ(take(), QList<QByteArray>({acknowledgement, acknowledgement}));
}

// Both ways of breaking off, the marker from the device and cancelAudio(), have to erase the
// preview and drop what is still being understood.
TEST_F(AudioDataHandlerTest, LeavesNothingOfARecordingThatBreaksOff) {
    beginTalk();
    handler.cancelAudio(); // before there is any preview
    for (const bool byPerson : {true, false}) {
        beginTalk();
        say("hello");
        say("report"); // still to be understood
        // Time for "h" and "ello " but not for "world ", so only six characters have to go.
        clock.advance(3 * 90ms);
        if (byPerson)
            EXPECT_TRUE(handler.handleRawChunk(cancelMarker));
        else
            handler.cancelAudio();
        EXPECT_FALSE(handler.isReceivingAudio());
        // An end that arrives after the break is not acknowledged, though one without any
        // recording before it is.
        control("false");
        clock.advance(20s);
        EXPECT_EQ(takeKeys(), typed("hello ") + erased("hello "));
        EXPECT_EQ(take(), QList<QByteArray>());
    }
}

TEST_F(AudioDataHandlerTest, StillPastesWhenTheDeviceGoesAfterTheEnd) {
    beginTalk();
    say("hello");
    handler.handleRawChunk(stopMarker);
    // The recording is complete by now, so this call must not drop its text.
    handler.cancelAudio();
    clock.advance(20s);
    EXPECT_TRUE(takeKeys().endsWith(pasted));
}

// A key of the person makes the preview theirs: the handler types no further, erases nothing and
// doesn't paste. The final text goes to the clipboard instead, with one notice.
TEST_F(AudioDataHandlerTest, LeavesThePreviewToThePersonOnceTheyPressAnything) {
    int notices = 0;
    const Subscription untyped = handler.untyped().add(main, [&] { ++notices; });
    const struct {
        const char *when;
        Clock::Duration afterWords;
        QString left;
    } cases[] = {{"while it is typed", 2 * 90ms, "hello "}, {"while it stands", 5s, "hello world "}};
    for (const auto &[when, afterWords, left] : cases) {
        // Otherwise the "hello world" of the round before would satisfy the last check.
        copy("");
        notices = 0;
        beginTalk();
        say("hello");
        clock.advance(afterWords);
        input.touch();
        clock.advance(5s);
        handler.handleRawChunk(stopMarker);
        clock.advance(5s);
        EXPECT_EQ(takeKeys(), typed(left)) << when;
        EXPECT_EQ(notices, 1) << when;
        EXPECT_TRUE(waitUntil([&] { return clipboard.text() == "hello world"; })) << when;
    }
}

// A text belongs to the window in which the person was when they ended. If they are elsewhere it
// waits for their return, and is given up with a notice when they stay away for five minutes or
// the window closes.
TEST_F(AudioDataHandlerTest, WritesOnlyIntoTheWindowInWhichThePersonEnds) {
    const auto go = [this] { input.goToWindow(2); };
    const auto come = [this] { input.window = 2; };
    const auto comeForText = [this] { input.window = 2, textFocus.writing = 0; };
    const auto comeBack = [this] { input.goToWindow(1), running.changes.notify(); };
    const auto copyThere = [this] { copy("theirs"); };
    const auto comeBackWithCopy = [=] { copyThere(), comeBack(); };
    const auto stayAway = [this] { clock.advance(5min); };
    const auto stayAwayWithCopy = [=] { copyThere(), stayAway(); };
    const auto close = [this] { input.closed = 1, running.changes.notify(); };
    const auto tell = [this] { textFocus.writing = 0; };
    const auto nothing = [] {};
    // A paste stands between "keep" and "give back" when the person has copied something since
    // they ended, so that their copy outlives it.
    const QString none = " ", pastedInPassing = "keep " + pasted + "give back ";
    // whileTalking runs before the sound, atTheEnd right after the end marker with the clock still
    // standing, and later when 3 seconds have gone by. The expected keys and notices cover the
    // whole round.
    const struct {
        const char *deed;
        bool isInText;
        std::function<void()> whileTalking, atTheEnd, later;
        QString keys;
        int notices;
    } cases[] = {
        {"the person goes to another window", true, go, nothing, nothing, pasted, 0},
        {"they go there when they have ended", true, nothing, go, nothing, none, 0},
        {"and come back", true, nothing, go, comeBack, pasted, 0},
        {"they copy something there", true, nothing, go, comeBackWithCopy, pastedInPassing, 0},
        {"they stay away for long", true, nothing, go, stayAway, none, 1},
        {"and copy something", true, nothing, go, stayAwayWithCopy, none, 1},
        {"they close theirs", true, nothing, go, close, none, 1},
        {"another window comes by itself", true, come, nothing, nothing, none, 0},
        {"and goes", true, come, nothing, comeBack, pasted, 0},
        {"the one comes for which they are waiting", false, comeForText, nothing, nothing, pasted, 0},
        {"they talk where no text field is known", false, nothing, nothing, nothing, pasted, 1},
        {"and copy something", false, nothing, copyThere, nothing, pastedInPassing, 1},
        {"theirs tells late that it has a text field", false, tell, go, comeBack, pasted, 0},
    };
    int notices = 0;
    const Subscription untyped = handler.untyped().add(main, [&] { ++notices; });
    for (const auto &[deed, isInText, whileTalking, atTheEnd, later, keys, expected] : cases) {
        input.window = 1;
        input.closed = 0;
        // 0 puts the person in a text field, 5 outside of any that is known.
        textFocus.writing = isInText ? 0 : 5;
        textFocus.telling = {0};
        // A different text in each round, so that neither "hello world" nor "theirs" can remain
        // from the one before.
        copy(deed);
        notices = 0;
        control("true");
        clock.advance(2s);
        whileTalking();
        sayShortly("hello");
        handler.handleRawChunk(stopMarker);
        atTheEnd();
        clock.advance(3s);
        // The device gets its answer even if the text still waits, and none follows when that is
        // settled.
        EXPECT_EQ(take(), QList<QByteArray>({acknowledgement})) << deed;
        later();
        clock.advance(3s);
        EXPECT_EQ(takeKeys(), keys) << deed;
        EXPECT_EQ(notices, expected) << deed;
        const bool hasCopied = clipboard.text() == "theirs";
        // A lost text goes to the clipboard only if that doesn't overwrite a copy of the person;
        // otherwise lostText() has it and the clipboard stays as it is.
        EXPECT_TRUE(notices == 0 || handler.lostText() == (hasCopied ? "hello world" : "")) << deed;
        EXPECT_TRUE(notices == 0 || hasCopied || waitUntil([&] { return clipboard.text() == "hello world"; })) << deed;
        EXPECT_EQ(take(), QList<QByteArray>()) << deed;
        comeBack(); // for what still waits
        clock.advance(3s);
        takeKeys();
    }
}

TEST_F(AudioDataHandlerTest, WritesWhatHasWaitedInTheOrderInWhichItWasSaid) {
    sayAndLeave("hello", 3s);
    sayAndLeave("report", 3s);
    // The second recording began back in window 1, but without a notice from running, and the
    // first text still waits.
    EXPECT_EQ(takeKeys(), " ");
    input.goToWindow(1);
    running.changes.notify();
    clock.advance(3s);
    // Each text is pasted without a blank at its end, so the two touch.
    EXPECT_EQ(input.field, "hello worldsend the report today");
}

// When the first text is given up it has waited for over six minutes, the second for three. Two
// minutes later the second has had its five and joins the first on the clipboard.
TEST_F(AudioDataHandlerTest, GivesUpEachTextAfterATimeOfItsOwn) {
    sayAndLeave("hello", 3min);
    sayAndLeave("report", 3min);
    EXPECT_TRUE(waitUntil([&] { return clipboard.text() == "hello world"; }));
    clock.advance(2min);
    EXPECT_TRUE(waitUntil([&] { return clipboard.text().endsWith("send the report today"); }));
}

TEST_F(AudioDataHandlerTest, LosesNoTextThatIsOnTheClipboardOnly) {
    const auto talk = [this](const char *phrase) {
        control("true");
        sayShortly(phrase);
        handler.handleRawChunk(stopMarker);
    };
    talk("hello");
    talk("report");
    // This is the number of the window that is gone. Both texts were meant for it, so both are
    // lost and stand together on the clipboard.
    input.closed = 1;
    input.goToWindow(2);
    clock.advance(3s);
    EXPECT_TRUE(waitUntil([&] { return clipboard.text() == "hello world send the report today"; }));
    // Pasting another text must leave the lost ones on the clipboard, and a second round shows
    // that they don't pile up there.
    for (int time = 0; time < 2; ++time) {
        talk("hello");
        clock.advance(3s);
        EXPECT_EQ(takeKeys(), pasted);
        EXPECT_TRUE(waitUntil([&] { return clipboard.text() == "hello world send the report today"; }));
    }
    copy("theirs");
    talk("hello");
    clock.advance(3s);
    EXPECT_EQ(takeKeys(), pasted);

    talk("report");
    // The copy comes after the end of the talk, so the lost text can't take its place and is left
    // to lostText().
    copy("newer");
    input.closed = 2;
    clock.advance(3s);
    EXPECT_EQ(handler.lostText(), "send the report today");
    input.closed = 1;
    talk("hello");
    clock.advance(3s);
    EXPECT_EQ(takeKeys(), pasted);
    EXPECT_EQ(clipboard.text(), "newer") << "a notice has told the other text";
}

TEST_F(AudioDataHandlerTest, GivesUpWhatStillWaitsWhenTheProgramEnds) {
    copy("theirs");
    control("true");
    sayShortly("hello");
    handler.handleRawChunk(stopMarker);
    input.goToWindow(2);
    clock.advance(3s);
    // After this call the return to the window must bring nothing, and the clipboard keeps what
    // the person had there.
    handler.takeBackPreview();
    input.goToWindow(1);
    running.changes.notify();
    clock.advance(3s);
    EXPECT_EQ(takeKeys(), " ");
    EXPECT_TRUE(waitUntil([&] { return clipboard.text() == "theirs"; }));
}

TEST_F(AudioDataHandlerTest, AnswersTheDeviceWhileAProgramHangs) {
    control("true");
    settle();
    sayShortly("hello");
    // Holds up the writing for a minute, as a program that doesn't respond would. The
    // acknowledgement must not wait for it.
    input.unpressed = [this] { clock.pause(1min, {}); };
    handler.handleRawChunk(stopMarker);
    clock.advance(5s);
    EXPECT_EQ(takeKeys(), " ");
    EXPECT_EQ(take(), QList<QByteArray>({acknowledgement}));
    clock.advance(1min);
    EXPECT_EQ(takeKeys(), pasted);
    EXPECT_EQ(take(), QList<QByteArray>());
}

// The handler has to erase what the field shows and not what it has typed. "hello world " is 12
// characters, but with "hi " in place of "hello " only 9 stand there, and 12 backspaces would take
// 3 from the person's own words.
TEST_F(AudioDataHandlerTest, TakesBackWhatStandsThere) {
    const auto replace = [](const char *text, const char *other) {
        return [=](QString &field) { field.replace(text, other); };
    };
    const struct {
        const char *field;
        std::function<void(QString &)> correct;
    } cases[] = {
        {"that corrects to a shorter word", replace("hello ", "hi ")},
        {"that corrects to a longer word", replace("hello ", "helloo ")},
        {"that begins sentences with a capital", replace("hello ", "Hello ")},
        {"that can't hold it all", [](QString &field) { field.truncate(15); }},
        {"that is full", [](QString &field) { field.truncate(13); }},
    };
    const QString before = "My own words ";
    for (const auto &[field, correct] : cases) {
        input.field = before;
        input.correct = correct;
        beginTalk();
        say("hello");
        clock.advance(5s);
        handler.cancelAudio();
        clock.advance(5s);
        EXPECT_EQ(input.field, before) << field;
    }
}

// A preview is typed only where it can be erased again. With no way to read the text nothing is
// typed at all, except in a terminal, which is known by its category. A field that stays empty
// gets the probe and one backspace.
TEST_F(AudioDataHandlerTest, ShowsNoPreviewThatItCouldNotTakeBack) {
    const QString both = "hello world send the report today ";
    const struct {
        const char *program;
        std::function<QString()> text;
        QStringList categories;
        QString keys;
    } cases[] = {
        {"that tells nothing", {}, {}, " "},
        {"that takes the keys in a hidden field", [] { return QString(); }, {}, "type h type \b "},
        {"that forgets the keys in it at times",
         [this] { return input.field.section(' ', -1); },
         {},
         typed(both) + erased(both)},
        {"that corrects nothing", {}, {"TerminalEmulator"}, typed(both) + erased(both)},
    };
    for (const auto &[program, text, categories, keys] : cases) {
        textFocus.text = text;
        running.set({{.name = "Editor", .categories = categories}}, 0);
        beginTalk();
        say("hello");
        say("report");
        clock.advance(5s);
        handler.cancelAudio();
        clock.advance(5s);
        EXPECT_EQ(takeKeys(), keys) << program;
    }
}

// A selection is looked for only if the person has touched something since the recording began.
// The count runs on over both rounds, so it is 0 and then 1.
TEST_F(AudioDataHandlerTest, WritesOverNothingThatIsSelectedWhileThePersonTalks) {
    for (const bool isTouched : {false, true}) {
        control("true");
        settle();
        if (isTouched)
            input.touch();
        sayShortly("hello");
        handler.handleRawChunk(stopMarker);
        clock.advance(1s);
        EXPECT_EQ(takeKeys(), pasted);
        EXPECT_EQ(textFocus.selectionsSought, int(isTouched));
    }
}

// Typing would replace the selection, and erasing a preview wouldn't bring it back. So there is no
// preview, and a recording that breaks off leaves the selection alone; only the final text may
// replace it.
TEST_F(AudioDataHandlerTest, KeepsWhatIsSelectedUntilTheFinalTextComes) {
    textFocus.isSelected = true;
    beginTalk();
    say("hello");
    clock.advance(5s);
    EXPECT_EQ(takeKeys(), " ");
    handler.cancelAudio();
    beginTalk();
    say("hello");
    handler.handleRawChunk(stopMarker);
    clock.advance(5s);
    EXPECT_EQ(takeKeys(), pasted);
}

TEST_F(AudioDataHandlerTest, WritesIntoNoCellButThatInWhichThePersonHasEnded) {
    const auto go = [this](bool isTable, const char *cell) {
        textFocus.isTable = isTable; // else they write in that cell, or outside of any
        textFocus.cell = cell;
    };
    // wasTable tells how they stand in A1 when they end, isTable and cell where they are when the
    // text comes. Going from the table into the same cell is fine, but coming out of it is not, as
    // a paste would then meet the finished cell.
    const struct {
        const char *deed;
        bool wasTable, isTable;
        const char *cell;
        bool isWritten;
        int windowInTheEnd = 1;
    } cases[] = {
        {"they stay", true, true, "A1", true},
        {"they go on", true, true, "A2", false},
        {"they write there", true, false, "A1", true},
        {"they go on and write", true, false, "A2", false},
        {"they had written there, and are through", false, true, "A1", false},
        {"they write elsewhere, and a list changes", false, false, "A2", true},
        {"they stay behind a window that comes by itself", true, true, "A1", true, 2},
    };
    for (const auto &[deed, wasTable, isTable, cell, isWritten, windowInTheEnd] : cases) {
        control("true");
        input.touch();
        go(wasTable, "A1");
        clock.advance(2s);
        sayShortly("hello");
        input.window = windowInTheEnd;
        // The other window has no cell, and the handler must not take that for the place where
        // they ended.
        if (windowInTheEnd == 2)
            go(false, "");
        handler.handleRawChunk(stopMarker);
        input.window = 1;
        go(isTable, cell);
        clock.advance(3s);
        EXPECT_EQ(takeKeys(), isWritten ? pasted : " ") << deed;
    }
    textFocus.telling = {0};
    textFocus.writing = 5; // they end outside of any text, and go to a cell
    control("true");
    go(false, "A1");
    sayShortly("hello");
    handler.handleRawChunk(stopMarker);
    textFocus.writing = 0;
    go(true, "A1");
    clock.advance(3s);
    EXPECT_EQ(takeKeys(), " ");
    // The texts given up in the rounds above may stand there too.
    EXPECT_TRUE(waitUntil([&] { return clipboard.text().contains("hello world"); }));
}

// A window that comes by itself half a second after the start still counts as the one they talk
// in; after two seconds, as in the table of windows, it doesn't.
TEST_F(AudioDataHandlerTest, BeginsInTheWindowToWhichEarlierKeysLead) {
    control("true");
    clock.advance(500ms);
    input.window = 2;
    say("hello");
    clock.advance(5s);
    EXPECT_EQ(takeKeys(), typed("hello world "));
}

TEST_F(AudioDataHandlerTest, WaitsUntilNobodyPressesAnything) {
    const auto write = [this] {
        // 20 touches at 400 ms make 8 seconds in which no pause is long enough to write.
        for (int key = 0; key < 20; ++key) {
            input.touch();
            clock.advance(400ms);
        }
    };
    const auto select = [this] {
        input.isHeld = true;
        clock.advance(5s);
        input.isHeld = false;
    };
    for (const std::function<void()> &deed : {std::function<void()>(write), std::function<void()>(select)}) {
        beginTalk();
        say("hello");
        deed();
        EXPECT_EQ(takeKeys(), " ");
        clock.advance(5s);
        EXPECT_EQ(takeKeys(), typed("hello world "));
        handler.cancelAudio();
        clock.advance(1s);
        takeKeys();

        control("true");
        sayShortly("hello");
        handler.handleRawChunk(stopMarker);
        deed();
        EXPECT_EQ(takeKeys(), " ");
        clock.advance(1s);
        EXPECT_EQ(takeKeys(), pasted);
    }
}

// Here a key can't be told from a movement of the pointer, so the handler waits for a rest, but
// not for ever. After 3 seconds of touching it needs a real rest. After 10 it pastes anyway:
// nothing at 9.9 seconds, the text by 10.1, with the last touch only 0.3 seconds ago.
TEST_F(AudioDataHandlerTest, WaitsForTheirRestWhereTheDesktopTellsOfNoKeys) {
    input.tellsOfKeys = false;
    // A blank before the caret can't be typed once more there.
    textFocus.losesBlanks = true;
    for (const auto &[touching, wait] : {std::pair(3s, 1200ms), {10s, 200ms}}) { // the pointer may go on moving
        control("true");
        say("hello");
        handler.handleRawChunk(stopMarker);
        for (const auto end = clock.elapsed() + touching - 100ms; clock.elapsed() < end; clock.advance(100ms))
            input.touch();
        EXPECT_EQ(takeKeys(), " ");
        clock.advance(wait);
        EXPECT_EQ(takeKeys(), pasted);
    }
}

TEST_F(AudioDataHandlerTest, TakesBackThePreviewWhenTheProgramEnds) {
    auto other =
        std::make_unique<AudioDataHandler>(hub, constants, preferences, clock, input, running, textFocus, clipboard);
    beginTalk();
    // say() would give the sound to the handler of the fixture, and this one has to have the
    // preview when it is destroyed.
    other->handleRawChunk(Speech::silence(1) + Speech::phrase("hello") + Speech::silence(7));
    clock.advance(90ms);
    other.reset();
    EXPECT_EQ(takeKeys(), typed("hello ") + erased("hello "));
}

TEST_F(AudioDataHandlerTest, EndsWithAnythingButATrueStart) {
    int notices = 0;
    const Subscription failures = handler.speechFailures.add(main, [&] { ++notices; });
    control("false"); // before any recording
    clock.advance(1s);
    EXPECT_EQ(take(), QList<QByteArray>({acknowledgement}));
    EXPECT_EQ(notices, 0);
    // Anything but a plain true ends the recording, and saying it twice still gives one
    // acknowledgement.
    for (const char *value : {"1", "\"true\"", "null", "false"}) {
        control("true");
        control(value);
        control(value);
        EXPECT_FALSE(handler.isReceivingAudio()) << value;
        clock.advance(1s);
        EXPECT_EQ(take(), QList<QByteArray>({acknowledgement})) << value;
    }
    log.take();
    hub.processReceivedMessage(R"({"dataType":"AudioDataModel","audioDataModel":[]})");
    EXPECT_EQ(log.take(),
              QList<QByteArray>({"#####-----AudioDataHandler----⚠️ Could not parse AudioDataModel JSON"}));
}

// A chunk that differs from a marker by a value, a blank or a single byte counts as sound, and so
// does an empty one. The recording goes on.
TEST_F(AudioDataHandlerTest, TakesOnlyExactMarkersForTheEnd) {
    control("true");
    for (const char *sound : {R"({"dataType":"AudioDataModel","audioDataModel":{"isAudioData":true}})",
                              R"({"dataType": "AudioDataModel","audioDataModel":{"isAudioData": false}})",
                              R"( {"dataType":"AudioDataCancel"})", "{\xFF\"dataType\":\"AudioDataCancel\"}", ""})
        EXPECT_FALSE(handler.handleRawChunk(sound)) << sound;
    EXPECT_TRUE(handler.isReceivingAudio());
}

TEST_F(AudioDataHandlerTest, SaysSoWhenThereAreNoModels) {
    Speech::install({});
    int notices = 0;
    const Subscription failures = handler.speechFailures.add(main, [&] { ++notices; });
    log.take();
    beginTalk();
    say("hello");
    // The device gets its acknowledgement even though nothing can be understood, and the person
    // gets one notice of the failure.
    handler.handleRawChunk(stopMarker);
    clock.advance(1s);
    EXPECT_EQ(notices, 1);
    EXPECT_TRUE(saysInConsole("Final model for 'Rapid' not available"));
    EXPECT_EQ(takeKeys(), " ");
    EXPECT_EQ(take(), QList<QByteArray>({acknowledgement}));
}
