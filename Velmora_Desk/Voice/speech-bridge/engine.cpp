#include "engine.h"

#include <whisper.h>

#include <cstring>
#include <fstream>
#include <stdexcept>
#include <string>

// How often the engine's threads look whether the others are ready, before they sleep. They wait for each other at
// every step. On a busy computer, those that look on and on keep the one that they wait for from its work.
extern "C" unsigned long long gomp_spin_count_var, gomp_throttled_spin_count_var;
constexpr unsigned long long looksBeforeSleep = 1000; // as long as it takes to sleep and to be woken

namespace {

// The engine itself doesn't notice where a file is cut off, and goes on with whatever stands in its memory.
class ModelFile {
public:
    explicit ModelFile(const char *path) : file(path, std::ios::binary) {}

    whisper_model_loader loader() {
        const auto read = [](void *self, void *output, size_t size) {
            return static_cast<ModelFile *>(self)->read(static_cast<char *>(output), size);
        };
        return {this, read, [](void *self) { return static_cast<ModelFile *>(self)->file.eof(); }, [](void *) {}};
    }

private:
    size_t read(char *output, size_t size) {
        file.read(output, std::streamsize(size));
        const size_t count = size_t(file.gcount());
        // Behind the last part it looks for the three numbers of another one.
        if (count < size && (size > sizeof(int32_t) || ++missingNumbers > 3))
            throw std::runtime_error("the model is cut off");
        memset(output + count, 0, size - count);
        return size;
    }

    std::ifstream file;
    int missingNumbers = 0;
};

// A file that is no sound model can make the engine throw.

whisper_context *initContext(const char *modelPath) try {
    gomp_spin_count_var = gomp_throttled_spin_count_var = looksBeforeSleep;
    whisper_log_set([](ggml_log_level, const char *, void *) {}, nullptr);
    ModelFile file(modelPath);
    whisper_model_loader loader = file.loader();
    return whisper_init_with_params(&loader, whisper_context_default_params());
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
