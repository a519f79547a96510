#pragma once

#include "Models/Record.h"

#include <gtest/gtest.h>

// Expects that a line of the protocol reads as a `T`, and that the `T` is written as the same line.
template <RecordType T>
void expectToSpeak(const QByteArray &line) {
    QString error;
    const auto message = fromLine<T>(line, &error);
    ASSERT_TRUE(message) << line.constData() << "\n" << error.toStdString();
    EXPECT_EQ(toLine(*message), line);
}
