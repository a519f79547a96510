#include "Voice/AudioDataHandler.h"
#include "Base/Text.h"
#include "Observers/ObserverTest.h"
#include "Speech.h"
#include "support/TestInputEvents.h"
#include "support/TestRunningApplications.h"
#include "support/TestTextFocus.h"

#include <QTemporaryDir>

namespace {

using Speech::stopMarker;
constexpr auto cancelMarker = R"({"dataType":"AudioDataCancel"})";
const QByteArray acknowledgement = R"({"method":"fileUpload","dataType":"AudioDataModel",)"
                                   R"("audioDataModel":{"userId":7,"isAudioData":false,"isAudioReceived":true}})";

// What is done with the keyboard: a word at a time, but first a single character.
QString typed(const QString &text) {
    QString keys = "type " + text.first(1);
    for (const QString &word : text.sliced(1).split(' ', Qt::SkipEmptyParts))
        keys += " type " + word + ' ';
    return keys + ' ';
}
QString erased(const QString &text) {
    QString keys;
    for (const QString &word : text.trimmed().split(' '))
        keys.prepend("type " + QString(word.size() + 1, '\b') + ' ');
    return keys;
}
const QString pasted = "paste hello world ";

} // namespace

class AudioDataHandlerTest : public ObserverTest {
protected:
    AudioDataHandlerTest() {
        Speech::install({"ggml-tiny-q8_0.bin", "ggml-base-q8_0.bin"});
        running.set({{.name = "Editor"}}, 0);
        textFocus.text = [this] { return input.field; };
        textFocus.behind = [this] { return input.behind; };
        textFocus.moveCaret = [this](int fromEnd) { input.moveCaret(fromEnd); };
        clock.holdsPauses = true;
    }

    void control(const QByteArray &isAudioData) {
        hub.processReceivedMessage(R"({"dataType":"AudioDataModel","audioDataModel":{"isAudioData":)" + isAudioData +
                                   "}}");
    }

    // Eight seconds with a phrase in them.
    void say(const QString &phrase) {
        const QByteArray sound = Speech::silence(1) + Speech::phrase(phrase);
        handler.handleRawChunk(sound + Speech::silence(8 - sound.size() / 32'000.0));
    }

    // The same in no time for a preview.
    void sayShortly(const QString &phrase) {
        handler.handleRawChunk(Speech::silence(0.2) + Speech::phrase(phrase) + Speech::silence(1));
    }

    // What has been done with the keyboard since the last call.
    QString takeKeys() { return input.take() + ' '; }

    bool saysInConsole(const QByteArray &text) {
        const auto lines = log.take();
        return std::ranges::any_of(lines, [&](const QByteArray &line) { return line.contains(text); });
    }

    QTemporaryDir folder;
    Preferences preferences{folder.filePath("preferences.ini")};
    TestInputEvents input;
    struct : IdleTime {
        Clock::Duration get() const override { return time; }
        std::atomic<Clock::Duration> time = Clock::Duration(0);
    } idleTime;
    TestRunningApplications running;
    TestTextFocus textFocus;
    Clipboard clipboard;
    AudioDataHandler handler{hub, constants, preferences, clock, input, idleTime, running, textFocus, clipboard};
};

TEST_F(AudioDataHandlerTest, TypesAPreviewAndPutsTheFinalTextInItsPlace) {
    control("true");
    EXPECT_TRUE(handler.isReceivingAudio());
    hub.sendDataToDevice("held");
    say("hello");
    clock.advance(11 * 90ms);
    EXPECT_EQ(takeKeys(), typed("hello world "));
    EXPECT_EQ(take(), QList<QByteArray>());

    EXPECT_TRUE(handler.handleRawChunk(stopMarker));
    EXPECT_FALSE(handler.isReceivingAudio());
    hub.processReceivedMessage(handler.pendingStopJson());
    clock.advance(90ms + 11 * 15ms);
    EXPECT_EQ(takeKeys(), erased("hello world "));
    clock.advance(15ms);
    EXPECT_EQ(takeKeys(), pasted);
    EXPECT_EQ(take(), QList<QByteArray>({"held", acknowledgement}));
    EXPECT_FALSE(saysInConsole("hello"));
}

TEST_F(AudioDataHandlerTest, KeepsRecordingsApartThatFollowClosely) {
    control("true");
    say("hello");
    handler.handleRawChunk(stopMarker);
    control("true");
    say("report");
    clock.advance(10s);
    EXPECT_EQ(takeKeys(), typed("hello world ") + erased("hello world ") + pasted + typed("send the report today "));
    EXPECT_EQ(take(), QList<QByteArray>());
    handler.handleRawChunk(stopMarker);
    clock.advance(1s);
    EXPECT_EQ(takeKeys(), erased("send the report today ") + "paste send the report today ");
    EXPECT_EQ(take(), QList<QByteArray>({acknowledgement, acknowledgement}));
}

TEST_F(AudioDataHandlerTest, LeavesNothingOfARecordingThatBreaksOff) {
    for (const bool byPerson : {true, false}) {
        control("true");
        say("hello");
        say("report"); // still to be understood
        clock.advance(3 * 90ms);
        if (byPerson)
            EXPECT_TRUE(handler.handleRawChunk(cancelMarker));
        else
            handler.cancelAudio();
        EXPECT_FALSE(handler.isReceivingAudio());
        control("false");
        clock.advance(20s);
        EXPECT_EQ(takeKeys(), typed("hello ") + erased("hello "));
        EXPECT_EQ(take(), QList<QByteArray>());
    }
}

TEST_F(AudioDataHandlerTest, StillPastesWhenTheDeviceGoesAfterTheEnd) {
    control("true");
    say("hello");
    handler.handleRawChunk(stopMarker);
    handler.cancelAudio();
    clock.advance(20s);
    EXPECT_TRUE(takeKeys().endsWith(pasted));
}

TEST_F(AudioDataHandlerTest, ErasesNothingInATerminalOnceAnybodyElseHasTouchedAnything) {
    const auto touch = [this] { ++input.touched; };
    const auto leave = [this] { input.goToWindow(2); };
    const auto leaveAndComeBack = [this] { input.goToWindow(2), input.goToWindow(1); };
    const struct {
        const char *when;
        std::function<void()> disturb;
        Clock::Duration afterWords, afterEnd;
        QString keys;
        int selectionsSought;
    } cases[] = {
        {"never", [] {}, 0s, 0s, typed("hello world ") + erased("hello world ") + pasted, 0},
        {"while it is typed", touch, 2 * 90ms, 0s, typed("hello ") + "paste world ", 1},
        {"while it stands", touch, 5s, 0s, typed("hello world "), 0},
        {"while it is erased", touch, 5s, 4 * 15ms, typed("hello world ") + erased("world ") + "paste world ", 1},
        {"after that", touch, 5s, 1s, typed("hello world ") + erased("hello world ") + pasted, 0},
        {"for another window", leave, 90ms, 0s, typed("hello ") + pasted, 1},
        {"for a moment in another window", leaveAndComeBack, 5s, 0s, typed("hello world "), 0},
    };
    running.set({{.name = "Terminal", .categories = {"TerminalEmulator"}}}, 0);
    for (const auto &[when, disturb, afterWords, afterEnd, keys, selections] : cases) {
        input.window = 1;
        textFocus.selectionsSought = 0;
        control("true");
        say("hello");
        clock.advance(afterWords);
        if (afterEnd == 0s)
            disturb();
        clock.advance(5s);
        handler.handleRawChunk(stopMarker);
        clock.advance(afterEnd);
        if (afterEnd > 0s)
            disturb();
        clock.advance(5s);
        EXPECT_EQ(takeKeys().trimmed(), keys.trimmed()) << when;
        EXPECT_EQ(textFocus.selectionsSought, selections) << when;
    }
}

TEST_F(AudioDataHandlerTest, LetsWhatReallyStandsThereDecide) {
    const auto nothing = [](QString &) {};
    const auto clickElsewhere = [this](QString &) { textFocus.isCaretElsewhere = true; };
    const struct {
        const char *deed;
        Clock::Duration afterWords;
        std::function<void(QString &)> edit;
        QString field;
    } cases[] = {
        {"presses Shift while it is typed", 2 * 90ms, nothing, "Mine: hello world"},
        {"presses Shift when it stands", 5s, nothing, "Mine: hello world"},
        {"presses Return while it is typed", 2 * 90ms, [](QString &field) { field += '\n'; }, "Mine: hello world\n"},
        {"clicks elsewhere while it is typed", 2 * 90ms, clickElsewhere, "Mine: hello world"},
        {"begins new lines behind it", 5s, [](QString &field) { field += "\n\n"; }, "Mine: hello world\n\n"},
        {"erases it", 5s, [](QString &field) { field = "Mine: "; }, "Mine: hello world"},
        {"erases its last word", 5s, [](QString &field) { field = "Mine: hello "; }, "Mine: hello world"},
        {"erases more than that", 5s, [](QString &field) { field = "Mine"; }, "Minehello world"},
        {"corrects a word", 5s, [](QString &field) { field.replace("hello", "hallo"); }, "Mine: hallo world "},
        {"goes on by hand", 5s, [](QString &field) { field += "ok"; }, "Mine: hello world ok"},
        {"writes a letter while it is typed", 2 * 90ms, [](QString &field) { field += 'x'; }, "Mine: hello x world"},
    };
    for (const auto &[deed, afterWords, edit, field] : cases) {
        input.field = "Mine: ";
        textFocus.isCaretElsewhere = false;
        control("true");
        say("hello");
        clock.advance(afterWords);
        edit(input.field);
        ++input.touched;
        clock.advance(5s);
        const bool wasElsewhere = textFocus.isCaretElsewhere;
        handler.handleRawChunk(stopMarker);
        clock.advance(5s);
        EXPECT_EQ(input.field, field) << deed;
        EXPECT_EQ(textFocus.isCaretElsewhere, wasElsewhere) << deed;
        EXPECT_FALSE(takeKeys().contains('\n')) << deed; // in a chat, that would send the text
    }
    EXPECT_TRUE(waitUntil([&] { return clipboard.text() == "hello world"; })) << "the last one's, as a whole";
}

TEST_F(AudioDataHandlerTest, LeavesTheTextOnTheClipboardWhileOurOwnWindowIsInFront) {
    int notices = 0;
    const Subscription untyped = handler.untyped().add(main, [&] { ++notices; });
    running.set({{.name = "Velmora Desk", .processId = getpid()}}, 0);
    control("true");
    sayShortly("hello");
    handler.handleRawChunk(stopMarker);
    clock.advance(1s);
    EXPECT_TRUE(waitUntil([&] { return clipboard.text() == "hello world"; }));
    EXPECT_EQ(notices, 1);
    EXPECT_EQ(takeKeys(), " ");
    EXPECT_EQ(take(), QList<QByteArray>({acknowledgement}));
}

TEST_F(AudioDataHandlerTest, WritesOnlyIntoTheWindowThatThePersonTalksInto) {
    const auto go = [this] { input.goToWindow(2); };
    const auto come = [this] { input.showWindow(2); };
    const auto comeBack = [this] { input.goToWindow(1); };
    const auto comeBackWith = [&](const char *copied) {
        return [=, this] {
            clipboard.put(copied);
            EXPECT_TRUE(waitUntil([&] { return clipboard.text() == copied; }));
            comeBack();
        };
    };
    const auto comeBackLate = [this] { clock.advance(1h), input.goToWindow(1); };
    const auto close = [this] { input.closed = 1; };
    const auto tell = [this] { textFocus.writing = 0; };
    const auto nothing = [] {};
    const QString none = " ", pastedInPassing = "keep " + pasted + "give back ";
    const struct {
        const char *deed;
        bool isInText;
        std::function<void()> whileTalking, atTheEnd, later;
        QString keys;
        int notices;
    } cases[] = {
        {"the person goes to another window", true, go, nothing, nothing, pasted, 0},
        {"they go there when they have ended, and come back", true, nothing, go, comeBack, pasted, 0},
        {"they copy something there", true, nothing, go, comeBackWith("theirs"), pastedInPassing, 0},
        {"they come back an hour later", true, nothing, go, comeBackLate, none, 1},
        {"they close theirs", true, nothing, go, close, none, 1},
        {"another window comes by itself", true, come, nothing, nothing, none, 1},
        {"and goes", true, come, nothing, comeBackWith("hello world"), pastedInPassing, 1},
        {"the one comes for which they are waiting", false, come, nothing, nothing, pasted, 0},
        {"theirs tells late that it has a text field", false, tell, go, comeBackWith("theirs"), pastedInPassing, 0},
    };
    int notices = 0;
    const Subscription untyped = handler.untyped().add(main, [&] { ++notices; });
    for (const auto &[deed, isInText, whileTalking, atTheEnd, later, keys, expected] : cases) {
        input.window = 1;
        input.closed = 0;
        textFocus.writing = isInText ? 0 : 5;
        textFocus.telling = {0};
        clipboard.put("");
        notices = 0;
        control("true");
        clock.advance(1s);
        whileTalking();
        sayShortly("hello");
        handler.handleRawChunk(stopMarker);
        atTheEnd();
        clock.advance(3s);
        EXPECT_EQ(take(), QList<QByteArray>({acknowledgement})) << deed;
        later();
        running.changes.notify();
        clock.advance(3s);
        EXPECT_EQ(takeKeys(), keys) << deed;
        EXPECT_EQ(notices, expected) << deed;
        EXPECT_TRUE(notices == 0 || waitUntil([&] { return clipboard.text() == "hello world"; })) << deed;
        EXPECT_EQ(take(), QList<QByteArray>()) << deed;
        comeBack(); // for what still waits
        running.changes.notify();
        clock.advance(3s);
        takeKeys();
    }
}

TEST_F(AudioDataHandlerTest, KeepsEachTextForItsWindow) {
    for (const bool hasPreview : {false, true}) {
        input.window = 1;
        input.field.clear();
        control("true");
        settle();
        hasPreview ? say("hello") : sayShortly("hello");
        clock.advance(3 * 90ms);
        handler.handleRawChunk(stopMarker);
        input.goToWindow(2); // while the text is still to be understood
        const QString preview = std::exchange(input.field, QString());
        control("true");
        sayShortly("report");
        handler.handleRawChunk(stopMarker);
        clock.advance(5s);
        EXPECT_EQ(input.field, "send the report today");
        EXPECT_EQ(take(), QList<QByteArray>({acknowledgement, acknowledgement}));
        const QString writtenOn = hasPreview ? "" : " and so on"; // before the text comes
        input.field = preview + writtenOn;
        input.goToWindow(1);
        running.changes.notify();
        clock.advance(5s);
        EXPECT_EQ(input.field, "hello world" + writtenOn);
    }
}

TEST_F(AudioDataHandlerTest, LeavesOnTheClipboardWhatStillWaitsWhenTheProgramEnds) {
    control("true");
    settle();
    for (const char *phrase : {"hello", "report"}) {
        input.window = 1;
        control("true");
        sayShortly(phrase);
        handler.handleRawChunk(stopMarker);
        input.goToWindow(2);
        clock.advance(3s);
    }
    handler.takeBackPreview();
    EXPECT_TRUE(waitUntil([&] { return clipboard.text() == "hello world send the report today"; }));
    EXPECT_EQ(takeKeys(), " ");
}

TEST_F(AudioDataHandlerTest, AnswersTheDeviceWhileAProgramHangs) {
    control("true");
    settle();
    sayShortly("hello");
    input.unpressed = [this] { // when it is asked for the end of the talk, and then for the text
        input.unpressed = [this] { clock.pause(1min, {}); };
    };
    handler.handleRawChunk(stopMarker);
    clock.advance(5s);
    EXPECT_EQ(takeKeys(), " ");
    EXPECT_EQ(take(), QList<QByteArray>({acknowledgement}));
    clock.advance(1min);
    EXPECT_EQ(takeKeys(), pasted);
    EXPECT_EQ(take(), QList<QByteArray>());
}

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
        control("true");
        say("hello");
        clock.advance(5s);
        handler.cancelAudio();
        clock.advance(5s);
        EXPECT_EQ(input.field, before) << field;
    }
}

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
        control("true");
        say("hello");
        say("report");
        clock.advance(5s);
        handler.cancelAudio();
        clock.advance(5s);
        EXPECT_EQ(takeKeys(), keys) << program;
    }
}

TEST_F(AudioDataHandlerTest, WritesOverNothingThatIsSelectedWhileThePersonTalks) {
    for (const bool isTouched : {false, true}) {
        control("true");
        settle();
        input.touched += isTouched;
        sayShortly("hello");
        handler.handleRawChunk(stopMarker);
        clock.advance(1s);
        EXPECT_EQ(takeKeys(), pasted);
        EXPECT_EQ(textFocus.selectionsSought, int(isTouched));
    }
}

TEST_F(AudioDataHandlerTest, BeginsInTheWindowToWhichEarlierKeysLead) {
    input.unpressed = [this] { input.goToWindow(2); };
    control("true");
    say("hello");
    clock.advance(5s);
    EXPECT_EQ(takeKeys(), typed("hello world "));
    EXPECT_EQ(textFocus.selectionsSought, 0);
}

TEST_F(AudioDataHandlerTest, WaitsWhileThePersonIsSelectingSomething) {
    control("true");
    input.isHeld = true;
    say("hello");
    clock.advance(5s);
    EXPECT_EQ(takeKeys(), " ");
    input.isHeld = false;
    clock.advance(5s);
    EXPECT_EQ(takeKeys(), typed("hello world "));

    ++input.touched;
    input.isHeld = true;
    control("true");
    sayShortly("hello");
    handler.handleRawChunk(stopMarker);
    clock.advance(5s);
    EXPECT_EQ(takeKeys(), " ");
    EXPECT_EQ(textFocus.selectionsSought, 0);
    input.isHeld = false;
    clock.advance(1s);
    EXPECT_EQ(takeKeys(), pasted);
}

TEST_F(AudioDataHandlerTest, TakesBackThePreviewWhenTheProgramEnds) {
    auto other = std::make_unique<AudioDataHandler>(hub, constants, preferences, clock, input, idleTime, running,
                                                    textFocus, clipboard);
    control("true");
    other->handleRawChunk(Speech::silence(1) + Speech::phrase("hello") + Speech::silence(7));
    clock.advance(90ms);
    other.reset();
    EXPECT_EQ(takeKeys(), typed("hello ") + erased("hello "));
}

TEST_F(AudioDataHandlerTest, TakesBackTheRestWhenTheProgramEndsMeanwhile) {
    control("true");
    say("hello");
    clock.advance(5s);
    handler.handleRawChunk(stopMarker);
    clock.advance(4 * 15ms);
    handler.takeBackPreview();
    EXPECT_EQ(takeKeys(), typed("hello world ") + erased("hello world "));
}

TEST_F(AudioDataHandlerTest, TakesNoFinalTextBackWhenTheProgramEnds) {
    control("true");
    say("hello");
    clock.advance(5s);
    input.field += "ok";
    ++input.touched;
    handler.handleRawChunk(Speech::phrase("report"));
    handler.handleRawChunk(stopMarker);
    clock.advance(1s); // what stands there has been read
    handler.takeBackPreview();
    const QString keys = takeKeys();
    EXPECT_TRUE(keys.contains("paste")) << keys.toStdString();
    EXPECT_FALSE(keys.contains('\b')) << keys.toStdString();
}

TEST_F(AudioDataHandlerTest, EndsWithAnythingButATrueStart) {
    control("false"); // before any recording
    clock.advance(1s);
    EXPECT_EQ(take(), QList<QByteArray>({acknowledgement}));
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
    control("true");
    say("hello");
    handler.handleRawChunk(stopMarker);
    clock.advance(1s);
    EXPECT_EQ(notices, 1);
    EXPECT_TRUE(saysInConsole("Final model for 'Rapid' not available"));
    EXPECT_EQ(takeKeys(), " ");
    EXPECT_EQ(take(), QList<QByteArray>({acknowledgement}));
}
