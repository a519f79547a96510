#include "Link/UsbConnectionManager.h"

#include "Base/Log.h"

#include <QMetaMethod>

#include <thread>

namespace {

constexpr auto name = "#####-----UsbConnectionManager----";
constexpr auto hostClosing = R"({"method":"update","dataType":"HostClosingData","hostClosing":true})";

// How long the device may take to say who it is, from the opening on and from its first line on.
constexpr Clock::Duration longestStart = 30s, longestGreeting = 10s;
// A device that has said nothing for so long is asked who it is.
constexpr auto longestSilence = 3s;
constexpr Clock::Duration shortestAttempt = 2s;
constexpr auto pauseAfterFailure = 500ms;
constexpr auto longestGoodbye = 2s;
// The device has to wait while this many reads are unhandled; they stay unhandled while the main thread is this many
// lines behind. Those are counted by the hundred, to wake it less often. They are many because the moves of the pointer
// count, too, which don't need the main thread and are to go on while it hangs.
constexpr int mostUnread = 16, mostLinesBehind = 10'000, linesCounted = 100;
constexpr auto pauseWhileBusy = 2ms;

} // namespace

UsbConnectionManager::UsbConnectionManager(Queue &main, Clock &clock, UsbBus &bus, LinkSurroundings surroundings)
    : main(main), clock(clock), surroundings(std::move(surroundings)), writer(clock, linkQueue, [this] { lose(); }),
      streams(clock, linkQueue, writer),
      heartbeat(clock, linkQueue,
                {.isTransferring = [this] { return streams.isSending() || reader.isInTransfer(); },
                 .beat = [this] { writer.writeLine("HEARTBEAT_FROM_MAC"); },
                 .timeOut = [this] { lose(); }}),
      finder(clock, linkQueue, bus), reader(clock, receiveQueue, this->surroundings.audio, *this),
      linkQueue("com.tessaly.libusb.write"), receiveQueue("com.tessaly.usb.receive") {}

UsbConnectionManager::~UsbConnectionManager() {
    {
        const std::lock_guard lock(mutex);
        state = State::ShutDown;
    }
    linkQueue.runAndWait([this] {
        stop();
        whenClosed.clear();
        closeHandle();
    });
}

bool UsbConnectionManager::isIn(State wanted) const {
    const std::lock_guard lock(mutex);
    return state == wanted;
}

bool UsbConnectionManager::startConnection() {
    const std::lock_guard lock(mutex);
    switch (state) {
    case State::Idle:
        state = State::Connecting;
        isReconnectQueued = false;
        linkQueue.post([this] { beginAttempt(); });
        return true;
    case State::Connecting:
        linkQueue.post([this] {
            if (handle && finder.hasBetterThan(deviceId))
                end(End::Unidentified);
        });
        [[fallthrough]];
    case State::Closing:
        return !std::exchange(isReconnectQueued, true);
    default:
        return false;
    }
}

void UsbConnectionManager::dropReconnect(const QString &reason) {
    const std::lock_guard lock(mutex);
    if (std::exchange(isReconnectQueued, false))
        logLine(name, "⏭️ Dropped the queued reconnect (", reason, ")");
}

std::optional<QString> UsbConnectionManager::connectedDeviceIdentity() const {
    const std::lock_guard lock(mutex);
    return identity;
}

USBDeviceInfo UsbConnectionManager::openedDevice() const {
    const std::lock_guard lock(mutex);
    return opened;
}

void UsbConnectionManager::sendLine(const QByteArray &text, bool markInactive) {
    linkQueue.post([=, this] { writer.writeLine(text, markInactive); });
}

void UsbConnectionManager::sendImageFile(const ImageFileData &header, const QString &file, StreamSender::Done done) {
    linkQueue.post([=, this] {
        if (isConnected())
            streams.sendImageFile(header, file, done);
        else
            done(false);
    });
}

void UsbConnectionManager::sendApk(const QString &file, const QString &currentVersion,
                                   const std::optional<QString> &latestUpdateDate, StreamSender::Done done) {
    linkQueue.post([=, this] {
        if (!isConnected())
            return done(false);
        surroundings.setTransferActive(true);
        streams.sendApk(file, currentVersion, latestUpdateDate, [=, this](bool sent) {
            surroundings.setTransferActive(false);
            done(sent);
        });
    });
}

void UsbConnectionManager::resetConnection(const Queue::Job &closed) {
    logLine(name, "🧹 RESET");
    letGo(State::Closing, {}, closed);
}

void UsbConnectionManager::disconnectDevice() { letGo(State::Closing, hostClosing).wait_for(longestGoodbye); }

void UsbConnectionManager::shutdownForAppTermination() {
    logLine(name, "🛑 shutdownForAppTermination");
    dropReconnect("shutdownForAppTermination");
    letGo(State::ShutDown, hostClosing).wait_for(longestGoodbye);
}

// Ends whatever is under way. The answer comes when the device is closed, and the line that was being handled as well.
std::future<void> UsbConnectionManager::letGo(State next, const QByteArray &lastLine, const Queue::Job &onMain) {
    const auto closed = std::make_shared<std::promise<void>>();
    const std::lock_guard lock(mutex);
    if (state != State::ShutDown)
        state = next;
    lastDropped = lastConnection;
    main.post([this] { Q_EMIT connectionStatusSubject(false); });
    linkQueue.post([=, this] {
        const Queue::Job answer = [=, this] {
            receiveQueue.post([=, this] {
                closed->set_value();
                if (onMain)
                    main.post(onMain);
            });
            reconnectIfQueued();
        };
        // Another call may have closed the connection already, and a new attempt may have begun since.
        if (isIn(State::Closing) || isIn(State::ShutDown))
            close(lastLine, answer);
        else
            answer();
    });
    return closed->get_future();
}

void UsbConnectionManager::beginAttempt() {
    if (!isIn(State::Connecting))
        return;
    const Clock::Duration began = clock.elapsed();
    finder.find([this, began](std::optional<AccessoryFinder::Accessory> accessory) {
        if (accessory)
            open(std::move(*accessory));
        else
            limit = clock.after(began + shortestAttempt - clock.elapsed(), linkQueue, [this] { end(End::Failed); });
    });
}

void UsbConnectionManager::open(AccessoryFinder::Accessory accessory) {
    {
        const std::lock_guard lock(mutex);
        if (state != State::Connecting)
            return;
        connection = ++lastConnection;
        opened = accessory.device;
    }
    handle = std::move(accessory.handle);
    deviceId = accessory.device.id;
    if (accessory.isJustSwitched)
        startingDevice = deviceId;
    hasShakenHands = false;
    isSilent = true;
    logLine(name, "🔌 Opened the device");

    writer.open(*handle);
    if (!hasAnnouncedStart)
        writer.writeLine("MAC_APP_STARTED", true, [this] { hasAnnouncedStart = true; });
    heartbeat.start();
    limit = clock.after(longestStart, linkQueue, [this] { end(End::Unidentified); });
    greetingLimit = clock.after(longestSilence, linkQueue, [this] { askForGreeting(); });
    startReading(connection);
}

void UsbConnectionManager::startReading(int number) {
    handle->startReading(
        [this, number, unread = std::make_shared<std::atomic<int>>(0)](const QByteArray &bytes) {
            heartbeat.noteActivity();
            if (isSilent.exchange(false))
                onLink(number, [this] { heartbeat.watch(); });
            const bool hasRoom = ++*unread < mostUnread;
            receiveQueue.post([=, this] {
                receive(number, bytes);
                if ((*unread)-- == mostUnread)
                    onLink(number, [this] { handle->resumeReading(); });
            });
            return hasRoom;
        },
        [this, number] {
            linkQueue.post([=, this] {
                if (number != connection)
                    return;
                writer.close(); // so that no closing waits for a write
                isClosing ? closeHandle() : end(End::Removed);
            });
        });
}

// The device may take this program for one before it that has left without a word, and see no reason to greet. One
// that was switched just now has known none, and may be in the middle of its greeting.
void UsbConnectionManager::askForGreeting() {
    if (deviceId == startingDevice)
        return;
    writer.writeLine(hostClosing);
    heartbeat.start();
}

// The device has said who it is, or goes on where it was. Whoever hears of the status makes itself ready for the
// device's messages in that turn of the main thread and the next; only then the device is answered.
void UsbConnectionManager::fireHandshake(const QString &deviceIdentity) {
    if (std::exchange(hasShakenHands, true))
        return;
    limit.cancel();
    greetingLimit.cancel();
    dropReconnect("connected");
    const std::lock_guard lock(mutex);
    if (state != State::Connecting && state != State::Up)
        return;
    state = State::Up;
    main.post([=, this, number = connection.load()] {
        Q_EMIT connectionStatusSubject(true);
        main.post([=, this] {
            if (number != connection || !isConnected())
                return;
            Q_EMIT deviceIdentified(deviceIdentity);
            Q_EMIT androidHandshakeSubject();
        });
    });
}

void UsbConnectionManager::lose() { end(isConnected() ? End::Inactive : End::Unidentified); }

void UsbConnectionManager::end(End reason) {
    {
        const std::lock_guard lock(mutex);
        if (state != State::Connecting && state != State::Up)
            return;
        state = State::Closing;
    }
    if (reason == End::Unidentified)
        finder.giveUp(deviceId);
    close(reason == End::Unidentified ? hostClosing : "", [=, this] {
        // What has come before the end is handled before the end is told.
        receiveQueue.post([=, this] {
            main.post([=, this] {
                Q_EMIT connectionStatusSubject(false);
                if (reason == End::Inactive)
                    Q_EMIT sessionPausedSubject();
            });
        });
        if (reason == End::Failed || reason == End::Unidentified)
            limit = clock.after(pauseAfterFailure, linkQueue, [this] { reconnectIfQueued(); });
        else
            reconnectIfQueued();
    });
}

void UsbConnectionManager::close(const QByteArray &lastLine, Queue::Job closed) {
    whenClosed.push_back(std::move(closed));
    if (std::exchange(isClosing, true))
        return;
    stop();
    streams.hurry();
    writer.finish(lastLine, [this] { closeHandle(); });
}

void UsbConnectionManager::stop() {
    finder.cancel();
    heartbeat.stop();
    limit.cancel();
    greetingLimit.cancel();
}

void UsbConnectionManager::closeHandle() {
    writer.close();
    streams.abandonAll();
    connection = 0;
    if (handle) {
        handle.reset();
        if (!isSilent && deviceId == startingDevice)
            startingDevice = 0;
        logLine(name, "🔒 Handle closed");
        receiveQueue.post([this] { reader.reset(); });
        main.post([this] { Q_EMIT androidAppActiveChanged(false); });
    }
    isClosing = false;
    {
        const std::lock_guard lock(mutex);
        if (state == State::Closing)
            state = State::Idle;
    }
    for (const Queue::Job &closed : std::exchange(whenClosed, {}))
        closed();
}

void UsbConnectionManager::reconnectIfQueued() {
    {
        const std::lock_guard lock(mutex);
        if (state != State::Idle || !std::exchange(isReconnectQueued, false))
            return;
        state = State::Connecting;
    }
    beginAttempt();
}

void UsbConnectionManager::onLink(int number, Queue::Job job) {
    linkQueue.post([this, number, job = std::move(job)] {
        if (number == connection && !isClosing)
            job();
    });
}

void UsbConnectionManager::receive(int number, const QByteArray &bytes) {
    while (linesBehind > mostLinesBehind && number == connection) {
        heartbeat.noteActivity(); // it is silent because we don't read
        std::this_thread::sleep_for(pauseWhileBusy);
    }
    if (number <= lastDropped)
        return;
    readConnection = number;
    reader.receive(bytes);
}

void UsbConnectionManager::firstLineReceived(bool isGreeting) {
    onLink(readConnection, [=, this] {
        main.post([this] { Q_EMIT androidAppActiveChanged(true); });
        greetingLimit = clock.after(longestGreeting, linkQueue, [this] { end(End::Unidentified); });
        if (isGreeting)
            return;
        // If the last connection ended without a farewell, the device goes on as if nothing had happened.
        if (deviceId == identifiedDevice)
            fireHandshake(*connectedDeviceIdentity());
        else
            askForGreeting();
    });
}

void UsbConnectionManager::handshakeStarted(const QByteArray &line) {
    onLink(readConnection, [=, this] {
        streams.abandonAll();
        hasShakenHands = false;
        writer.writeLine("AOA_HANDSHAKE_FROM_MAC:Ready");
        main.post([=, this] {
            Q_EMIT androidHandshakeStartedSubject();
            Q_EMIT receivedDataSubject(line);
        });
    });
}

void UsbConnectionManager::identityReceived(const QString &deviceIdentity) {
    {
        const std::lock_guard lock(mutex);
        identity = deviceIdentity;
    }
    logLine(name, "📱 DeviceIdentity received: ", deviceIdentity);
    onLink(readConnection, [=, this] {
        if (std::exchange(identifiedDevice, deviceId) != deviceId)
            finder.tryAll(); // it is back, or the person wants another
        fireHandshake(deviceIdentity);
    });
}

void UsbConnectionManager::deviceClosing() {
    onLink(readConnection, [this] { end(End::Inactive); });
}

void UsbConnectionManager::imageReady() {
    onLink(readConnection, [this] { streams.imageReady(); });
}

void UsbConnectionManager::imageAnswered(const ImageReceivedData &answer) {
    onLink(readConnection, [=, this] { streams.imageReceived(answer); });
}

bool UsbConnectionManager::storeImage(const ImageFileData &header, const QByteArray &bytes, const QString &fileName) {
    const bool isStored = surroundings.storeImage(bytes, fileName);
    if (isStored)
        main.post([=, this] { Q_EMIT imageFileSaved(header, fileName); });
    return isStored;
}

void UsbConnectionManager::reply(const QByteArray &line) {
    onLink(readConnection, [=, this] { writer.writeLine(line); });
}

void UsbConnectionManager::lineReceived(const QByteArray &line) {
    if (readConnection <= lastDropped)
        return;
    static const QMetaMethod signal = QMetaMethod::fromSignal(&UsbConnectionManager::receivedDataSubject);
    if (isSignalConnected(signal))
        main.post([=, this] { Q_EMIT receivedDataSubject(line); });
    surroundings.processReceivedMessage(line);
    if (++linesBehind % linesCounted == 0)
        main.post([this] { linesBehind -= linesCounted; }); // after all that these lines have asked of it
}
