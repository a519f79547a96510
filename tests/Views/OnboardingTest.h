#pragma once

#include "support/CapturedLog.h"
#include "support/PrintTo.h"
#include "TestProgram.h"

#include <gtest/gtest.h>

inline void PrintTo(ScreenType type, std::ostream *out) { *out << "screen " << int(type); }

class OnboardingTest : public testing::Test, public TestProgram {
protected:
    // What the person sees, provided that it is such a screen.
    template <class T>
    T &as() {
        return dynamic_cast<T &>(*navigation.topmost());
    }

    // Leaves a screen of this type on top, while no device is there.
    void open(ScreenType type) {
        start();
        navigation.push(type);
        settle();
    }

    CapturedLog log;
};
