#pragma once

#include "Platform/Windows/TextFocus.h"

// Programs without a keyboard.
struct TestTextFocus : TextFocus {
    qint64 writing = 0; // the process whose focus takes text

    bool hasAnswered = true;
    QList<qint64> asked;

    void ask(qint64 processId) override { asked += processId; }
    std::optional<bool> isIn(qint64 processId) const override {
        return hasAnswered ? std::optional(processId == writing) : std::nullopt;
    }

    bool hasSelection(qint64) override { return false; }

    void set(qint64 processId) {
        writing = processId;
        changes.notify();
    }
};
