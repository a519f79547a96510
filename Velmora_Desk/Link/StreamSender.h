#pragma once

#include "Link/LinkWriter.h"
#include "Models/Images.h"

// Sends pictures and packages, one after another: a header line, then the bytes of a file. Runs on the link's queue.
class StreamSender {
public:
    // Whether the device has all of it. Called exactly once for each stream.
    using Done = std::function<void(bool)>;

    StreamSender(Clock &clock, Queue &queue, LinkWriter &writer) : clock(clock), queue(queue), writer(writer) {}

    void sendImageFile(const ImageFileData &header, const QString &file, Done done);
    void sendApk(const QString &file, const QString &currentVersion, const std::optional<QString> &latestUpdateDate,
                 Done done);

    // A stream is under way, or the device's answer to it.
    bool isSending() const { return !streams.empty(); }

    // The device says that it waits for the bytes, and what has become of them.
    void imageReady();
    void imageReceived(const ImageReceivedData &answer);

    // The connection is about to end. A device that has been told of a file takes whatever comes next for its bytes, so
    // it gets them now, without being waited for.
    void hurry();
    // The connection has ended, or the device has begun anew and no longer waits for the rest.
    void abandonAll();

private:
    // What a stream consists of; it is read from the file only when its turn comes.
    struct Content {
        QByteArray header, bytes;
    };
    struct Stream {
        std::function<std::optional<Content>()> read;
        std::optional<ImageFileData> image; // none: a package
        Done done;
    };
    enum class Step { Writing, AwaitingReady, AwaitingAnswer };

    void add(Stream stream);
    void begin();
    void writeBytes();
    void await(Step next, Clock::Duration patience, const char *complaint);
    void end(bool success);

    Clock &clock;
    Queue &queue;
    LinkWriter &writer;

    std::deque<Stream> streams; // the first is under way
    QByteArray bytes;           // of the first
    Step step = Step::Writing;
    bool isHurried = false; // the connection is about to end
    Timer timeout;
};
