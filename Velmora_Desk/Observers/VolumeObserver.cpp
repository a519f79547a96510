#include "Observers/VolumeObserver.h"

#include "Base/Log.h"
#include "Models/Levels.h"
#include "Models/Widgets.h"

VolumeObserver::VolumeObserver(DataCentralManager &hub, Queue &main, const AppConstants &constants, SoundOutput &output)
    : hub(hub), constants(constants), output(output), isMuted(output.isMuted()) {
    hub.onMain("volume_check", [this](const Message &) { answerCheck(); });
    changes = output.changes.add(main, [this] { reportChange(); });
    reportChange();
}

void VolumeObserver::reportChange() {
    const qint64 lastPercent = percent;
    const bool wasMuted = isMuted;
    read();
    if (isMuted != wasMuted)
        sendMuteState();
    else if (percent != lastPercent)
        sendVolumeState();
}

void VolumeObserver::answerCheck() {
    if (read())
        sendVolumeState();
    sendMuteState();
}

bool VolumeObserver::read() {
    const std::optional<float> volume = output.volume();
    if (volume) {
        percent = toPercent(*volume);
        isMuted = output.isMuted();
    }
    return volume.has_value();
}

void VolumeObserver::sendVolumeState() {
    logLine("volume----percent---- ", percent);
    if (const auto userId = constants.currentUserId()) {
        const QByteArray text = message(*userId);
        logLine("🔊 Sending Volume JSON:\n", text);
        hub.sendDataToDevice(text);
    }
}

void VolumeObserver::sendMuteState() {
    if (const auto userId = constants.currentUserId()) {
        hub.send(audioWidgetState(isMuted));
        hub.sendDataToDevice(message(*userId));
    }
}

QByteArray VolumeObserver::message(qint64 userId) const {
    return toLine(volumeMessage(userId, std::max(qint64(0), percent), isMuted));
}
