#include "engine.h"

#include <whisper.h>

#include <fstream>
#include <string>

// How often the engine's threads look whether the others are ready, before they sleep. They wait for each other at
// every step. On a busy computer, those that look on and on keep the one that they wait for from its work.
extern "C" unsigned long long gomp_spin_count_var, gomp_throttled_spin_count_var;
constexpr unsigned long long looksBeforeSleep = 1000; // as long as it takes to sleep and to be woken

namespace {

// The engine trusts the numbers with which a model begins, and ends the whole program over those that make no sense.
bool hasSoundHeader(const char *modelPath) {
    struct Half {
        int32_t context, state, heads, layers;

        bool isSound() const {
            return context > 0 && context <= 1500 && state > 0 && state <= 2048 && state % 32 == 0 && heads > 0 &&
                   state % heads == 0 && layers > 0 && layers <= 32;
        }
    };
    struct {
        int32_t magic, words;
        Half audio, text;
        int32_t bands, numberFormat, filterBands, filterLength;
    } header = {};
    std::ifstream(modelPath, std::ios::binary).read(reinterpret_cast<char *>(&header), sizeof header);

    const int32_t format = header.numberFormat % 1000; // the thousands are its version
    const bool isKnownFormat = (format >= 0 && format <= 3) || (format >= 7 && format <= 14);
    return header.words >= 51'864 && header.words <= 52'000 && header.audio.isSound() && header.text.isSound() &&
           header.audio.state == header.text.state && (header.bands == 80 || header.bands == 128) && isKnownFormat &&
           header.filterBands == header.bands && header.filterLength == 201;
}

// A file that is no sound model can make the engine throw.

whisper_context *initContext(const char *modelPath) try {
    if (!hasSoundHeader(modelPath))
        return nullptr;
    gomp_spin_count_var = gomp_throttled_spin_count_var = looksBeforeSleep;
    whisper_log_set([](ggml_log_level, const char *, void *) {}, nullptr);
    return whisper_init_from_file_with_params(modelPath, whisper_context_default_params());
} catch (const std::exception &) {
    return nullptr;
}

int32_t transcribe(whisper_context *context, const float *samples, int32_t count, char *text, int32_t capacity,
                   bool (*isStopped)(void *data), void *data) try {
    whisper_full_params parameters = whisper_full_default_params(WHISPER_SAMPLING_GREEDY);
    parameters.language = "auto";
    parameters.no_context = true;
    parameters.print_progress = parameters.print_realtime = parameters.print_timestamps = false;
    parameters.abort_callback = isStopped;
    parameters.abort_callback_user_data = data;
    const int32_t result = whisper_full(context, parameters, samples, count);

    std::string whole;
    for (int segment = 0; segment < whisper_full_n_segments(context); ++segment)
        whole += whisper_full_get_segment_text(context, segment);
    text[whole.copy(text, capacity - 1)] = 0;
    text[capacity - 1] = 0;
    return result;
} catch (const std::exception &) {
    return -1;
}

} // namespace

const SpeechEngine speechEngine = {initContext, transcribe, whisper_free};
