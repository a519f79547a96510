/*
 * Moves one piece at a time to the device: `writeNext` takes it from `stream` or `lines`,
 * `tryToWrite` sends a slice, `tried` judges the result, and `end` settles the piece and turns to
 * the next. `hasStream` picks the deque, so lines given during a stream pile up until it ends.
 * Jobs called from `end` may call back into the writer, which is why `current` is emptied and the
 * flags are set before they run.
 */
#include "Link/LinkWriter.h"

#include "Base/Log.h"

#include <algorithm>

namespace {

constexpr int mostTries = 5;
constexpr auto tryTime = 1500ms, lastTryTime = 500ms, pauseTime = 500ms, finishTime = 1000ms;

} // namespace

void LinkWriter::open(UsbHandle &newHandle) {
    handle = &newHandle;
    ++connection;
}

void LinkWriter::close() {
    handle = nullptr;
    ++connection;
    lines.clear();
    stream.clear();
    // Outlives the connection: the first piece after the next `open` then starts with a line feed.
    isCutShort = isCutShort || current;
    current.reset();
    pause.cancel();
    patience.cancel();
    finished = nullptr;
    hasStream = isAbandoned = hasFailed = false;
}

void LinkWriter::writeLine(const QByteArray &text, bool needed, Queue::Job written) {
    if (!handle || finished) {
        logLine("#####-----UsbConnectionManager----⏭️ Dropped a line of ", text.size(),
                " bytes: no device is open");
        return;
    }
    lines.push_back({.bytes = text + '\n', .written = std::move(written), .isNeeded = needed});
    writeNext();
}

void LinkWriter::beginStream(const QByteArray &header, Queue::Job written) {
    lines.push_back({.bytes = header + '\n', .written = std::move(written), .beginsStream = true});
    writeNext();
}

void LinkWriter::writeStream(const QByteArray &bytes, Queue::Job written) {
    stream.push_back({bytes, std::move(written)});
    writeNext();
}

void LinkWriter::endStream() {
    hasStream = false;
    writeNext();
}

void LinkWriter::abandonStream() {
    std::erase_if(lines, [](const Piece &piece) { return piece.beginsStream; });
    stream.clear();
    if (current && (hasStream || current->beginsStream)) {
        // The callback must not reach an owner that no longer has this stream.
        current->written = nullptr;
        current->isNeeded = false;
        isAbandoned = true;
        // During a pause no write is under way whose answer would end the piece, so it is ended
        // here.
        if (pause.isActive())
            end(false);
    }
    endStream();
}

void LinkWriter::finish(const QByteArray &lastLine, Queue::Job newFinished) {
    finished = std::move(newFinished);
    std::erase_if(lines, [](const Piece &piece) { return piece.beginsStream; });
    if (!handle || hasFailed)
        return finishNow();
    if (!lastLine.isEmpty())
        lines.push_back({.bytes = lastLine + '\n', .isNeeded = false, .isLast = true});
    patience = clock.after(finishTime, queue, [this] { finishNow(); });
    writeNext();
}

void LinkWriter::finishNow() {
    patience.cancel();
    // Taken out of the member first, so that the job runs once and may itself call `close`, which
    // clears that member.
    std::exchange(finished, nullptr)();
}

void LinkWriter::writeNext() {
    std::deque<Piece> &pieces = hasStream ? stream : lines;
    if (!handle || current)
        return;
    if (pieces.empty()) {
        if (finished)
            finishNow();
        return;
    }
    current = std::move(pieces.front());
    pieces.pop_front();
    offset = tries = 0;
    // The line feed ends the half line that has left, so that this piece begins on a line of its
    // own.
    if (std::exchange(isCutShort, false))
        current->bytes.prepend('\n');
    if (current->isLast)
        patience.cancel();
    tryToWrite();
}

void LinkWriter::tryToWrite() {
    const QByteArray bytes = current->bytes.mid(offset, UsbHandle::largestTransfer);
    handle->write(bytes, current->isLast ? lastTryTime : tryTime,
                  [this, connection = connection, wanted = bytes.size()](qsizetype count) {
                      queue.post([=, this] {
                          if (connection == this->connection)
                              tried(wanted, count);
                      });
                  });
}

void LinkWriter::tried(qsizetype wanted, qsizetype count) {
    offset += count;
    const bool isComplete = offset == current->bytes.size();
    if (isComplete || isAbandoned || current->isLast)
        return end(isComplete);
    if (count == wanted) {
        tries = 0;
        return tryToWrite();
    }
    // Of a piece of 100 bytes, 40 leave: `offset` is 40, `tries` is 1, and after 500 ms the other
    // 60 are tried. Within a piece only a full slice sets `tries` back to 0, so the fifth short
    // try ends it even if some bytes left each time.
    if (++tries == mostTries)
        return end(false);
    pause = clock.after(pauseTime, queue, [this] { tryToWrite(); });
}

void LinkWriter::end(bool complete) {
    const Piece piece = std::move(*current);
    current.reset();
    pause.cancel();
    hasFailed = !complete;
    isCutShort = isAbandoned || (!complete && offset > 0);
    hasStream = hasStream || (piece.beginsStream && complete && !isAbandoned);
    isAbandoned = false;
    if (complete && piece.written)
        piece.written();
    if (!complete && piece.isNeeded)
        failed();
    writeNext();
}
