#pragma once

#include <cstdint>

// The only way to the speech engine: plain functions, for one context each, that does one thing at a time.
extern "C" {

struct whisper_context;

// The engine with the model in this file; null when it can't load that.
whisper_context *speechBridgeInitContext(const char *modelPath);

// Writes what is said in the samples, 16,000 a second from -1 to 1, to `text`; what `capacity` has no room for is cut
// off, and the last byte is 0. Not 0 when the engine has failed or `isStopped`, which it asks now and then.
int32_t speechBridgeTranscribe(whisper_context *context, const float *samples, int32_t count, char *text,
                               int32_t capacity, bool (*isStopped)(void *data), void *data);

void speechBridgeFree(whisper_context *context);
}
