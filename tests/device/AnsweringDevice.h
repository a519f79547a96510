#pragma once

#include "device/DeviceMemory.h"
#include "device/VirtualDevice.h"

// A virtual device whose own application runs: it shakes hands, answers heartbeats, keeps what it is sent, and gives it
// to a computer that has nothing yet.
class AnsweringDevice : public VirtualDevice {
public:
    explicit AnsweringDevice(VirtualBus &bus, const QByteArray &id = "D1", const DeviceMemory &memory = {});
    ~AnsweringDevice() override { unplug(); }

    DeviceMemory memory() const;
    // Hears of it each time the program has changed it.
    std::function<void(const DeviceMemory &memory)> onChange = [](const DeviceMemory &) {};

    // The person changes something on the device's own screen: `edit` gets the message of this kind that it holds. A
    // program that can't have handled it when the cable is pulled is given everything at the next connection.
    void change(const QString &dataType, const std::function<void(QJsonObject &message)> &edit);

    // All that it holds is gone, as after a new firmware, and perhaps who it was.
    void erase(const QByteArray &newId = {});

    void send(const QByteArray &run) override;

protected:
    void opened() override;
    void received(const QByteArray &bytes) override;
    void lineReceived(const QByteArray &line) override;
    void pictureReceived(const QJsonObject &header, const QByteArray &bytes) override;

private:
    // What it does about a plain line or a message.
    using Reaction = void (AnsweringDevice::*)(const QJsonObject &message);
    static const QHash<QString, Reaction> reactions;

    void introduceItself(const QJsonObject &);
    void answerHeartbeat(const QJsonObject &);
    void meetComputer(const QJsonObject &message);
    void acceptPicture(const QJsonObject &);
    void sendPictureBytes(const QJsonObject &);
    void finishPicture(const QJsonObject &);
    void reset(const QJsonObject &);
    void part(const QJsonObject & = {});

    void reportData(bool isInStep);
    void beginPicture();
    void answer(const QByteArray &line);
    void answer(const QJsonObject &message);
    void endStream();
    bool isStreaming() const { return owed > 0 || isRecording; }

    QByteArray id;
    DeviceMemory kept;

    enum { Apart, Greeting, Linked } link = Apart;
    std::chrono::steady_clock::time_point lastHeard;

    int heartbeatsUntilHandled = 0; // by the program, of the last change

    QList<DeviceMemory::Picture> pictures; // for the program; the first is on its way
    qsizetype owed = 0;                    // bytes of a picture whose header has gone out
    bool isRecording = false;              // sound goes out
    QList<QByteArray> held;                // answers that must not get into a picture or recording
};
