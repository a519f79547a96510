/*
 * Hands the bridge's plain functions on to one build of the engine. The choice depends on the
 * processor alone, so a context is used and freed by the build that made it.
 */
#include "engine.h"

// The fastest that this processor can run.
static const SpeechEngine &engine() {
#ifdef __x86_64__
    // Asked first, as x86-64-v3 includes F16C and the next test would hold too.
    if (__builtin_cpu_supports("x86-64-v3"))
        return speechEngineForAvx2;
    if (__builtin_cpu_supports("f16c"))
        return speechEngineForF16c;
#endif
    return speechEngineForAll;
}

whisper_context *speechBridgeInitContext(const char *modelPath) { return engine().initContext(modelPath); }

int32_t speechBridgeTranscribe(whisper_context *context, const float *samples, int32_t count, char *text,
                               int32_t capacity, bool (*isStopped)(void *data), void *data) {
    return engine().transcribe(context, samples, count, text, capacity, isStopped, data);
}

void speechBridgeFree(whisper_context *context) { engine().free(context); }
