/*
 * Checks that a request to quit waits until the last hold is released, and that two holds with one
 * reason announce it once.
 */
#include "State/Quitting.h"

#include <gtest/gtest.h>

TEST(Quitting, WaitsForAllThatHoldsItUpAndSaysWhy) {
    Quitting quitting;
    QStringList heard;
    QObject::connect(&quitting, &Quitting::postponed, [&](const QString &reason) { heard += reason; });
    QObject::connect(&quitting, &Quitting::due, [&] { heard += "due"; });

    // A hold released before the request causes neither signal.
    quitting.hold("over before anyone asks").reset();
    Quitting::Hold first = quitting.hold("writing"), second = quitting.hold("writing");
    quitting.request();
    first.reset();
    EXPECT_EQ(heard, QStringList({"writing"}));
    second.reset();
    EXPECT_EQ(heard, QStringList({"writing", "due"}));
}
