/*
 * Pins down how overlapping windows of recognized speech become running text, and how the finished
 * text is tidied.
 */
#include "Voice/Transcript.h"

#include <gtest/gtest.h>

TEST(Transcript, TakesFromAWindowWhatIsNew) {
    // The committed text is cut off where the window begins with all of it, whatever the case:
    // "world how are you" shares just the last word and stays whole.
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

TEST(Transcript, IsCleanedBeforeItIsPasted) {
    EXPECT_EQ(cleanTranscript("  Hello [blank_audio]  there\n"), "Hello there");
    EXPECT_EQ(cleanTranscript("a\u00a0\u2003b\n\nc"), "a b c");
    EXPECT_EQ(cleanTranscript(" [BLANK_AUDIO] "), "");
}
