#pragma once

#include <QByteArray>

#include <optional>
#include <span>
#include <vector>

// The sound of one recording while it comes in, as 16-bit samples, the low byte first.
class RecordedSound {
public:
    // What comes after the first hour is left out.
    void appendPCM(const QByteArray &bytes);

    // The next eight seconds of it, once they are there. They begin with the last two seconds of those before. Another
    // thread can use them while more sound comes in.
    std::optional<std::span<const float>> takeWindow();

    std::vector<float> samples;

private:
    QByteArray pendingOddByte; // the first half of a sample, if any
    size_t nextWindow = 0;
};
