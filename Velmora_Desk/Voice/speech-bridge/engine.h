#pragma once

#include "speech-bridge.h"

// The engine is built several times, each for a kind of processor: the more that can do, the faster it is.
struct SpeechEngine {
    decltype(&speechBridgeInitContext) initContext;
    decltype(&speechBridgeTranscribe) transcribe;
    decltype(&speechBridgeFree) free;
};

extern "C" const SpeechEngine speechEngine; // in each of them; CMakeLists.txt gives it the names below

extern "C" const SpeechEngine speechEngineForAll;
#ifdef __x86_64__
extern "C" const SpeechEngine speechEngineForF16c; // most since 2012
extern "C" const SpeechEngine speechEngineForAvx2; // most since 2015
#endif
