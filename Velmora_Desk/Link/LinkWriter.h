#pragma once

#include "Base/Clock.h"
#include "Link/UsbBus.h"

#include <deque>

// Writes to the device: lines in the order in which they were given, and between the header of a stream and its last
// byte nothing but the stream. What fails is tried again from where it stopped. Runs on the link's queue.
class LinkWriter {
public:
    // `failed` is called when something has not left after all tries: the connection is then of no more use.
    LinkWriter(Clock &clock, Queue &queue, Queue::Job failed) : clock(clock), queue(queue), failed(std::move(failed)) {}

    void open(UsbHandle &newHandle);
    void close();

    // Without an open device the line is dropped. A failure ends the connection only if the line is `needed`.
    // `written` is called when the line has left.
    void writeLine(const QByteArray &text, bool needed = true, Queue::Job written = {});

    // The header waits for its turn. Once it has left, the lines wait until `endStream`. `written` is called when all
    // of the given bytes have left.
    void beginStream(const QByteArray &header, Queue::Job written);
    void writeStream(const QByteArray &bytes, Queue::Job written);
    void endStream();
    // The device has begun anew and no longer waits for the rest.
    void abandonStream();

    // Takes no more lines, and begins no more streams. What it has taken gets a second to leave; then `lastLine`, if
    // there is one, gets a single short try. Nothing leaves when writing has failed.
    void finish(const QByteArray &lastLine, Queue::Job newFinished);

private:
    struct Piece {
        QByteArray bytes;
        Queue::Job written;
        bool beginsStream = false;
        bool isNeeded = true;
        bool isLast = false;
    };

    void writeNext();
    void tryToWrite();
    void tried(qsizetype wanted, qsizetype count);
    void end(bool complete);
    void finishNow();

    Clock &clock;
    Queue &queue;
    const Queue::Job failed;
    UsbHandle *handle = nullptr;
    int connection = 0; // tells the answers of this handle from late ones of an earlier handle

    std::deque<Piece> lines, stream;
    bool hasStream = false; // its header has left

    std::optional<Piece> current;
    qsizetype offset = 0;     // in the current piece
    int tries = 0;            // that have failed there
    bool isAbandoned = false; // the current piece
    bool isCutShort = false;  // the piece before it, perhaps that of the last connection
    bool hasFailed = false;
    Timer pause;

    Queue::Job finished;
    Timer patience;
};
