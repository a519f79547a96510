#pragma once

#include "Base/SerialQueue.h"
#include "Link/AccessoryFinder.h"
#include "Link/Heartbeat.h"
#include "Link/LinkReader.h"
#include "Link/LinkSurroundings.h"
#include "Link/StreamSender.h"

#include <QObject>

#include <future>

// The link to the device: finds and opens it, shakes hands, keeps the line alive, exchanges lines, pictures and
// packages, and ends in good order. `UsbCentralManager` decides when.
//
// What runs where:
// - the link's queue opens and closes the device and writes to it; none of its jobs waits for anything but the device;
// - the receive queue gets the bytes, in order, and handles each line before it looks at the next byte; while
//   the main thread is far behind with the lines, it waits, and the device with it;
// - the signals come on the main thread, for no job of which either queue ever waits.
// The public functions may be called from any thread.
class UsbConnectionManager : public QObject, private LinkReader::Events {
    Q_OBJECT

public:
    UsbConnectionManager(Queue &main, Clock &clock, UsbBus &bus, LinkSurroundings surroundings);
    ~UsbConnectionManager() override;

    // Begins to connect, at the latest when what is under way has ended. False when there is no need or no way to.
    bool startConnection();
    void dropReconnect(const QString &reason);
    bool isConnected() const { return isIn(State::Up); }
    bool isConnecting() const { return isIn(State::Connecting); }

    // Ends the connection. Returns at once. `closed` follows on the main thread, after the last line of this connection
    // has been handled and before the first of the next.
    void resetConnection(const Queue::Job &closed = {});
    // Ends the connection after telling the device so. Both return when it is closed, within some two seconds.
    void disconnectDevice();
    void shutdownForAppTermination();

    // A device restarts and may come back empty: what is here is kept for it. None of the others, which are attached,
    // takes its place, unless the person plugs that in anew.
    void leaveAlone(const QStringList &others) {
        linkQueue.post([=, this] { finder.leaveAlone(others); });
    }

    // The computer has slept: the silence meanwhile doesn't count.
    void noteWakeUp() { heartbeat.noteActivity(); }

    // What the device last called itself, also after it has gone.
    std::optional<QString> connectedDeviceIdentity() const;

    // Where it sat on the bus when it was last opened.
    USBDeviceInfo openedDevice() const;

    // Returns at once. When the line can't be sent, `markInactive` says whether the connection ends.
    void sendLine(const QByteArray &text, bool markInactive = true);

    // Return at once; `done` is called once, on the link's queue.
    void sendImageFile(const ImageFileData &header, const QString &file, StreamSender::Done done);
    void sendApk(const QString &file, const QString &currentVersion, const std::optional<QString> &latestUpdateDate,
                 StreamSender::Done done);

Q_SIGNALS:
    // The device can be talked to, or no longer.
    void connectionStatusSubject(bool isConnected);
    // The device has said who it is, once for each connection. Comes in a later turn than the status; the answer to the
    // device is written here, and then `androidHandshakeSubject` follows.
    void deviceIdentified(const QString &identity);
    void androidHandshakeSubject();
    // The device's application has begun to shake hands.
    void androidHandshakeStartedSubject();
    // The device's application is there, or no longer.
    void androidAppActiveChanged(bool isActive);
    // The device's application has left or fallen silent. Comes after `connectionStatusSubject`.
    void sessionPausedSubject();
    // Every line that is not for the link itself.
    void receivedDataSubject(const QByteArray &line);
    // A picture from the device has replaced `fileName` in the image folder: whoever remembers the old one forgets it.
    void imageFileSaved(const ImageFileData &header, const QString &fileName);

private:
    enum class State { Idle, Connecting, Up, Closing, ShutDown };
    enum class End { Failed, Unidentified, Removed, Inactive };

    bool isIn(State wanted) const;
    std::future<void> letGo(State next, const QByteArray &lastLine, const Queue::Job &onMain = {});

    // On the link's queue.
    void beginAttempt();
    void open(AccessoryFinder::Accessory accessory);
    void startReading(int number);
    void askForGreeting();
    void fireHandshake(const QString &identity);
    // Nothing comes from the device any more, or nothing reaches it.
    void lose();
    void end(End reason);
    void close(const QByteArray &lastLine, Queue::Job closed);
    void stop();
    void closeHandle();
    void reconnectIfQueued();
    // Posts the job for the connection of this number; it does nothing once that has ended.
    void onLink(int number, Queue::Job job);

    // On the receive queue.
    void receive(int number, const QByteArray &bytes);
    void firstLineReceived(bool isGreeting) override;
    void handshakeStarted(const QByteArray &line) override;
    void identityReceived(const QString &identity) override;
    void deviceClosing() override;
    void imageReady() override;
    void imageAnswered(const ImageReceivedData &answer) override;
    bool storeImage(const ImageFileData &header, const QByteArray &bytes, const QString &fileName) override;
    void lineReceived(const QByteArray &line) override;
    void reply(const QByteArray &line) override;

    Queue &main;
    Clock &clock;
    const LinkSurroundings surroundings;

    mutable std::mutex mutex; // for the next four; whoever changes the state tells main of it before letting go
    State state = State::Idle;
    bool isReconnectQueued = false;
    std::optional<QString> identity;
    USBDeviceInfo opened;

    // Connections have numbers: 0 is none.
    std::atomic<int> connection = 0;
    std::atomic<int> lastDropped = 0; // lines of this one and those before it are not handled any more
    int lastConnection = 0;
    int readConnection = 0; // on the receive queue: the one whose bytes are being read

    std::atomic<int> linesBehind = 0; // whose jobs the main thread may still have to do

    // On the link's queue.
    std::unique_ptr<UsbHandle> handle;
    int deviceId = 0;
    int identifiedDevice = 0; // the one that has sent `identity`
    int startingDevice = 0;   // the one that we have switched, until a connection in which it has spoken ends
    bool hasAnnouncedStart = false;
    bool hasShakenHands = false;
    bool isClosing = false;
    std::vector<Queue::Job> whenClosed;
    Timer limit, greetingLimit;        // of the present step, and of the wait for the device's next word
    std::atomic<bool> isSilent = true; // no byte has come over this connection

    LinkWriter writer;
    StreamSender streams;
    Heartbeat heartbeat;
    AccessoryFinder finder;
    LinkReader reader;
    SerialQueue linkQueue, receiveQueue;
};
