#include "Voice/Transcript.h"

#include <gtest/gtest.h>

TEST(Transcript, TakesFromAWindowWhatIsNew) {
    const struct {
        const char *committed, *window, *newText;
    } cases[] = {
        {"", " hello world\n", "hello world"},
        {"hello world ", "Hello world how are you", "how are you"},
        {"hello world ", "world how are you", "world how are you"},
        {"hello world ", " Hello World ", ""},
        {"hello world ", " \n", ""},
        {"e\u0301te\u0301 ", "E\u0301te\u0301 \t2026", "2026"},
        {"İ ", "i\u0307 am", "am"},
        {"", "[BLANK_AUDIO]", "[BLANK_AUDIO]"},
    };
    for (const auto &[committed, window, newText] : cases)
        EXPECT_EQ(mergePartialText(committed, window), newText) << committed << "|" << window;
}

TEST(Transcript, IsAddedToWhatStandsThereWithoutSayingAnythingTwice) {
    const struct {
        const char *standing, *text, *missing;
    } cases[] = {
        {"", "Hello, world.", "Hello, world."},
        {"hello world ", "Hello, world.", ""},
        {"hello world ", "Hello, world. How are you?", "How are you?"},
        {"hel", "Hello, world.", "lo, world."},
        {"hello wor", "Hello, world.", "ld."},
        {"hello wurl", "Hello, world.", " world."},
        {"I red the book [BLANK_AUDIO] ", "I read the book yesterday.", "yesterday."},
        {"one two three four three four five six ", "One, two, three, four, five, six, seven.", "seven."},
        {"你好世界 ", "你好，世界。今天很好。", "今天很好。"},
        {"something else ", "Hello, world.", "Hello, world."},
        {"hello ", "", ""},
    };
    for (const auto &[standing, text, missing] : cases)
        EXPECT_EQ(textAfter(standing, text), missing) << standing << "|" << text;
}

TEST(Transcript, KnowsWhatIsLeftOfAPreviewFromThePersonsOwnWords) {
    const QString preview = "the meeting starts at nine ";
    const struct {
        const char *standing;
        bool isLeft;
    } cases[] = {
        {"", true},
        {"the meeti", true},
        {"The meeting starts at\n", true},
        {"the meeting at nine ", true},
        {"the meeting starts at ten ", false},
        {"the meeting starts at nine ok", false},
        {"the meeting starts at nine :-)", false},
        {"at nine ", false}, // may be all that the person wants to say
        {"the meeti\nng", false},
    };
    for (const auto &[standing, isLeft] : cases)
        EXPECT_EQ(isLeftOf(preview, standing), isLeft) << standing;
}

TEST(Transcript, IsCleanedBeforeItIsPasted) {
    EXPECT_EQ(cleanTranscript("  Hello [blank_audio]  there\n"), "Hello there");
    EXPECT_EQ(cleanTranscript("a\u00a0\u2003b\n\nc"), "a b c");
    EXPECT_EQ(cleanTranscript(" [BLANK_AUDIO] "), "");
}
