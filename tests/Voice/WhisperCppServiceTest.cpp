/*
 * Tests speech recognition from recorded bytes to text, with the real engine or a scripted one.
 * Calls to speechBridgeTranscribe pass through a wrapper: while `spokesman` is empty they go on to
 * the engine, otherwise its pair of error code and text is the answer. That brings about long
 * texts and failures at will. The last tests use the engine's own functions, without the service.
 */
#include "Voice/WhisperCppService.h"
#include "Speech.h"
#include "support/CapturedLog.h"
#include "support/TestFiles.h"
#include "Voice/RecordedSound.h"
#include "Voice/speech-bridge/engine.h"

#include <gtest/gtest.h>

namespace {

using Samples = std::vector<float>;

// Speaks for the engine when it is set: gives a text, or an error.
std::function<std::pair<int32_t, QByteArray>()> spokesman;

Samples soundOf(const QByteArray &pcm) {
    RecordedSound sound;
    sound.appendPCM(pcm);
    return sound.samples;
}

} // namespace

// These names follow the linker's --wrap option: calls to the function land in __wrap_, and
// __real_ leads to the function itself. Linked without it, the wrapper would never be called.
extern "C" decltype(speechBridgeTranscribe) __real_speechBridgeTranscribe, __wrap_speechBridgeTranscribe;

int32_t __wrap_speechBridgeTranscribe(whisper_context *context, const float *samples, int32_t count, char *text,
                                      int32_t capacity, bool (*isStopped)(void *), void *data) {
    if (!spokesman)
        return __real_speechBridgeTranscribe(context, samples, count, text, capacity, isStopped, data);
    const auto [error, said] = spokesman();
    qstrncpy(text, said, capacity);
    return error;
}

class WhisperCppServiceTest : public testing::Test {
protected:
    // The function is global but may refer to a test's own variables, which are gone by the next
    // test.
    ~WhisperCppServiceTest() override { spokesman = {}; }

    CapturedLog log;
    const std::optional<WhisperCppService> service = WhisperCppService::load(Speech::model());
};

TEST_F(WhisperCppServiceTest, UnderstandsSpeech) {
    ASSERT_TRUE(service);
    EXPECT_EQ(service->transcribe(soundOf(Speech::phrase("hello")), {}), "hello world");
    EXPECT_EQ(service->transcribe(soundOf(Speech::phrase("report")), {}), "send the report today");
    EXPECT_EQ(service->transcribe(soundOf(Speech::silence(3)), {}), "");
}

TEST_F(WhisperCppServiceTest, LeavesLessThanASecondAlone) {
    int asked = 0;
    // At 16,000 samples a second, 15,999 are just too few and the engine isn't asked. The blanks
    // around " yes " show that the text is trimmed.
    spokesman = [&] { return ++asked, std::pair(0, QByteArray(" yes ")); };
    EXPECT_EQ(service->transcribe(Samples(15'999), {}), "");
    EXPECT_EQ(asked, 0);
    EXPECT_EQ(service->transcribe(Samples(16'000), {}), "yes");
}

TEST_F(WhisperCppServiceTest, GivesALongTextWhole) {
    // "ä" takes two bytes in UTF-8, so the text has 60,000 bytes, and its buffer must hold a
    // closing zero besides.
    const QByteArray text = QByteArray("ä").repeated(30'000);
    spokesman = [&] { return std::pair(0, text); };
    EXPECT_EQ(service->transcribe(Samples(20 * 60 * 16'000), {}).toUtf8(), text);
}

TEST_F(WhisperCppServiceTest, SaysNothingWhenTheEngineFails) {
    // With an error the text is dropped, even if some was written.
    spokesman = [] { return std::pair(-6, QByteArray("what came before")); };
    EXPECT_EQ(service->transcribe(Samples(16'000), {}), "");
    EXPECT_EQ(log.take(), QList<QByteArray>({"❌ Whisper failed: -6"}));

    spokesman = {};
    std::stop_source stop;
    // A stop is no failure: the text is empty too, but nothing is logged.
    stop.request_stop();
    EXPECT_EQ(service->transcribe(soundOf(Speech::phrase("hello")), stop.get_token()), "");
    EXPECT_EQ(log.take(), QList<QByteArray>());
}

TEST_F(WhisperCppServiceTest, RefusesWhatIsNoModel) {
    // The second file begins like a real model and breaks off after 1,000,000 bytes, so a look at
    // its start isn't enough to refuse it.
    const TestFiles files = {{"page.bin", "<html>404</html>"},
                             {"half.bin", contentOf(Speech::model()).left(1'000'000)}};
    for (const char *name : {"page.bin", "half.bin"}) {
        EXPECT_FALSE(WhisperCppService::load(files.path() + "/" + name)) << name;
        EXPECT_EQ(log.take(), QList<QByteArray>({"❌ Whisper init failed"})) << name;
    }
    EXPECT_FALSE(WhisperCppService::load(files.path() + "/missing.bin"));
}

TEST(SpeechBridge, CutsATextThatDoesNotFit) {
    whisper_context *context = speechBridgeInitContext(Speech::model().toUtf8());
    const Samples samples = soundOf(Speech::phrase("hello"));
    char text[8];
    memset(text, 'x', sizeof text);
    // Of eight bytes the engine may use seven: " hello" and a zero. The last x must survive, and
    // cutting the text is no error.
    EXPECT_EQ(speechBridgeTranscribe(context, samples.data(), int32_t(samples.size()), text, 7, nullptr, nullptr), 0);
    EXPECT_EQ(QByteArray(text, 8), QByteArray(" hello\0x", 8));
    speechBridgeFree(context);
}

#ifdef __x86_64__
TEST(SpeechBridge, HearsTheSameOnEveryProcessor) {
    if (!__builtin_cpu_supports("x86-64-v3"))
        GTEST_SKIP() << "This processor can't run all of them.";
    const Samples samples = soundOf(Speech::phrase("hello"));
    // Each context goes back to the engine that made it.
    for (const SpeechEngine *engine : {&speechEngineForAll, &speechEngineForF16c, &speechEngineForAvx2}) {
        whisper_context *context = engine->initContext(Speech::model().toUtf8());
        char text[20] = {};
        engine->transcribe(context, samples.data(), int32_t(samples.size()), text, sizeof text, nullptr, nullptr);
        EXPECT_STREQ(text, " hello world");
        engine->free(context);
    }
}
#endif
