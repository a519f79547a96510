#pragma once

#include "support/CapturedLog.h"
#include "support/PrintTo.h"
#include "Views/TestProgram.h"

#include <gtest/gtest.h>

inline void PrintTo(ScreenType type, std::ostream *out) { *out << "screen " << int(type); }

class ScreenTest : public testing::Test, public TestProgram {
protected:
    using TestProgram::TestProgram;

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

    // From now on it is up to the test what becomes of a new profile.
    void holdNewProfiles() {
        screens.syncDummyData = [this](const QString &name, std::function<void(bool)> done) {
            newProfile = name;
            endSync = std::move(done);
        };
    }
    QString newProfile;
    std::function<void(bool)> endSync;

    CapturedLog log;
};
