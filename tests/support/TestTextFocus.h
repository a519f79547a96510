#pragma once

#include "Platform/Windows/TextFocus.h"

// Programs without a keyboard.
struct TestTextFocus : TextFocus {
    qint64 writing = 0; // the process whose focus takes text

    bool isIn(qint64 processId) const override { return processId == writing; }

    void set(qint64 processId) {
        writing = processId;
        changes.notify();
    }
};
