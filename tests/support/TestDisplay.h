#pragma once

#include "Platform/Windows/MainDisplay.h"

#include <QList>

// A display without light. A test changes `level`, then calls `changes.notify()`; `asked` is what the program wanted.
struct TestDisplay : MainDisplay {
    float level = 0.5f;
    std::error_code refusal; // of everything asked, when set
    QList<float> asked;

    float brightness() const override { return level; }
    std::error_code setBrightness(float brightness) override {
        asked += brightness;
        if (!refusal && std::exchange(level, brightness) != brightness)
            changes.notify();
        return refusal;
    }
};
