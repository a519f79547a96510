#pragma once

#include "Base/Clock.h"
#include "Link/ReceivedBytes.h"
#include "Models/Images.h"

#include <atomic>

// Reads what the device sends: answers pictures, keeps what is meant for the link itself, and hands on every other
// line. Runs on the link's receive queue.
class LinkReader {
public:
    // Who hears of it, on the receive queue.
    class Events {
    public:
        // The first line since the last reset. `isGreeting`: with it the device says who it is, or asks who we are.
        virtual void firstLineReceived(bool isGreeting) = 0;
        virtual void handshakeStarted(const QByteArray &line) = 0;
        virtual void identityReceived(const QString &identity) = 0;
        virtual void deviceClosing() = 0;
        virtual void imageReady() = 0;
        virtual void imageAnswered(const ImageReceivedData &answer) = 0;
        virtual bool storeImage(const ImageFileData &header, const QByteArray &bytes, const QString &fileName) = 0;
        virtual void lineReceived(const QByteArray &line) = 0;
        virtual void reply(const QByteArray &line) = 0;

    protected:
        ~Events() = default;
    };

    LinkReader(Clock &clock, Queue &queue, AudioReceiver &audio, Events &events);

    void receive(const QByteArray &bytes);
    void reset();

    // A picture or a recording is on its way. From any thread.
    bool isInTransfer() const { return inTransfer; }

private:
    void handleLine(const QByteArray &line);
    void beginImage(const ImageFileData &header);
    void endImage(const QByteArray &bytes);
    void giveUpTransfer();

    Clock &clock;
    Queue &queue;
    AudioReceiver &audio;
    Events &events;
    ReceivedBytes received;

    bool isFirstLine = true;
    ImageFileData image; // on its way
    std::atomic<bool> inTransfer = false;
    bool isInDoubt = false; // a line has come during a recording: it may have ended
    Timer patience;         // until more of a transfer comes
    Timer imageLimit;
};
