/*
 * Checks which speech models a choice of accuracy brings in, judged by what is logged while they
 * load. A test installs bundled models, may put a file where a download would land, then sets the
 * preference and loads. Each load also empties the log, so it returns just its own lines. One
 * SpeechModels object lives through a test, so every step builds on those before it.
 */
#include "Voice/SpeechModels.h"
#include "Speech.h"
#include "support/CapturedLog.h"
#include "Voice/VoiceModelDownloadService.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

class SpeechModelsTest : public testing::Test {
protected:
    // This directory isn't in the temporary folder, so the next test would find what this one has
    // downloaded.
    ~SpeechModelsTest() override { QDir(VoiceModelDownloadService::modelsDirectory()).removeRecursively(); }

    // What the console says when a recording begins with this choice.
    QList<QByteArray> load(const QString &accuracy) {
        preferences.setValue("selectedAccuracy", accuracy);
        models.loadModels();
        QList<QByteArray> lines = log.take();
        for (QByteArray &line : lines)
            line.replace("#####-----AudioDataHandler----", "").replace(Places::dataFolder().toUtf8(), "");
        return lines;
    }

    void download(const QString &modelType, const QString &file = Speech::model()) {
        // QFile::copy doesn't overwrite, so an older model has to go first.
        QFile::remove(VoiceModelDownloadService::modelFile(modelType));
        QFile::copy(file, VoiceModelDownloadService::modelFile(modelType));
    }

    QTemporaryDir folder;
    Preferences preferences{folder.filePath("preferences.ini")};
    CapturedLog log;
    SpeechModels models{preferences};
};

TEST_F(SpeechModelsTest, FollowTheChosenAccuracy) {
    Speech::install({"ggml-tiny-q8_0.bin", "ggml-base-q8_0.bin"});
    using Lines = QList<QByteArray>;
    const Lines base = {"🔄 Loaded final model: /ggml-base-q8_0.bin"},
                small = {"🔄 Loaded final model: /whisper/ggml-small-q8_0.bin"};

    EXPECT_EQ(load("Rapid"), base);
    // The model for this choice is in place already, so nothing is loaded or logged.
    EXPECT_EQ(load("Rapid"), Lines());
    download("Standard");
    EXPECT_EQ(load("Standard"), small);
    EXPECT_EQ(load("Accurate"),
              Lines({"⚠️ Final model for 'Accurate' not available — falling back to bundled base model"}));
    // The name must match in case: "standard" gets the base model, although the one for "Standard"
    // is there.
    EXPECT_EQ(load("standard"), base);
    // A sound in place of a model is found but can't be opened, hence two lines: the failure and
    // the fallback.
    download("Accurate", Speech::file("hello.wav"));
    EXPECT_EQ(load("Accurate"),
              Lines({"❌ Whisper init failed",
                     "⚠️ Final model for 'Accurate' not available — falling back to bundled base model"}));
    EXPECT_TRUE(models.whisperFinal);
    EXPECT_EQ(load("Accurate"), Lines()) << "the next recording needn't wait for it";
    download("Accurate");
    EXPECT_EQ(load("Accurate"), Lines({"🔄 Loaded final model: /whisper/ggml-medium-q8_0.bin"}));
}

TEST_F(SpeechModelsTest, DoWithWhatIsThere) {
    Speech::install({"ggml-base-q8_0.bin"});
    EXPECT_EQ(
        load("Accurate"),
        QList<QByteArray>({"⚠️ tiny model missing from bundle — partials disabled",
                           "⚠️ Final model for 'Accurate' not available — falling back to bundled base model"}));
    EXPECT_FALSE(models.whisperPartial);
    EXPECT_TRUE(models.whisperFinal);
}

TEST_F(SpeechModelsTest, DoNotHoldUpTheEndOfTheProgram) {
    Speech::install({"ggml-tiny-q8_0.bin", "ggml-base-q8_0.bin"});
    std::stop_source ending;
    SpeechModels unfinished(preferences, ending.get_token());
    // Asked to stop before it begins, loading leaves both models empty, though both are in the
    // bundle.
    ending.request_stop();
    unfinished.loadModels();
    EXPECT_FALSE(unfinished.whisperPartial || unfinished.whisperFinal);
}
