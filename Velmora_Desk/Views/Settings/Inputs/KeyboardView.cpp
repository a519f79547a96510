#include "Views/Settings/Inputs/KeyboardView.h"

#include "ViewModels/Settings/ShownSettings.h"

#include <QFile>

KeyboardView::KeyboardView(const ScreenServices &services, Face face, VoiceModelDownloadDialog &downloadDialog)
    : downloadDialog(downloadDialog), services(services), face(face) {
    connect(&downloadDialog, &VoiceModelDownloadDialog::accuracyChosen, this, &KeyboardView::loadAccuracy);
    speechToText = isMicView();
    instantMic = isMicView();
    holdToActivateMic = isMicView();
    loadSettings();
}

void KeyboardView::appear() {
    isExpandedMic = isMicView();
    loadSettings();
}

void KeyboardView::setDesktopKeyboardOverlay(bool on) {
    if (const std::optional<qint64> userId = services.constants.currentUserId()) {
        if (!services.tables.keyboard.upsert({*userId, on}))
            return;
        logLine("Keyboard: Desktop Keyboard Overlay is now ", onOrOff(on));
        sendKeyboardSettings();
    }
    desktopKeyboardOverlay = on;
}

void KeyboardView::setSpeechToText(bool on) {
    changeMic("Speech to Text is now ", on, [on](MicData &mic) {
        mic.speechToText = on;
        mic.instantMic = on && mic.instantMic;
        mic.holdToActivateMic = on && (mic.holdToActivateMic || !mic.instantMic);
    });
}

void KeyboardView::setPushToStart(bool on) {
    setTriggerMode("Push to Start", &MicData::instantMic, &MicData::holdToActivateMic, on);
}

void KeyboardView::setPushToTalk(bool on) {
    setTriggerMode("Push to Talk", &MicData::holdToActivateMic, &MicData::instantMic, on);
}

void KeyboardView::selectAccuracy(const QString &accuracy) {
    const QString model = VoiceModelDownloadService::modelFile(accuracy);
    if (!model.isEmpty() && !QFile::exists(model))
        return downloadDialog.offer(accuracy);
    services.preferences.setValue("selectedAccuracy", accuracy);
    loadAccuracy();
}

void KeyboardView::loadSettings() {
    loadAccuracy();
    const std::optional<qint64> userId = services.constants.currentUserId();
    if (!userId)
        return logLine("No user ID available to load settings");
    loadMicSettings(*userId);
    loadKeyboardSettings(*userId);
}

bool KeyboardView::loadMicSettings(qint64 userId) {
    const Found<MicData> stored = services.tables.mic.fetch(userId);
    if (stored.failed())
        return false;
    const MicData mic = stored.value_or(MicData{userId, true, true, true});
    if (stored) {
        logLine("Loaded Mic settings: speechToText=", mic.speechToText, ", instantMic=", mic.instantMic,
                ", holdToActivateMic=", mic.holdToActivateMic);
    } else {
        logLine("No Mic settings found → creating defaults (all ON)");
        if (!services.tables.mic.upsert(mic))
            return false;
        sendMicSettings();
    }
    micOwner = userId;
    showMic(mic);
    return true;
}

void KeyboardView::loadKeyboardSettings(qint64 userId) {
    const Found<KeyboardData> stored = services.tables.keyboard.fetch(userId);
    if (stored) {
        logLine("Loaded Keyboard setting: desktopKeyboardOverlay=", stored->desktopKeyboardOverlay);
        desktopKeyboardOverlay = stored->desktopKeyboardOverlay;
    } else if (!stored.failed()) {
        logLine("No Keyboard settings found → creating default (ON)");
        setDesktopKeyboardOverlay(true);
    }
}

void KeyboardView::showMic(const MicData &mic) {
    speechToText = mic.speechToText;
    instantMic = mic.instantMic;
    holdToActivateMic = mic.holdToActivateMic;
}

void KeyboardView::changeMic(const QByteArray &what, bool on, const std::function<void(MicData &)> &rule) {
    const std::optional<qint64> userId = services.constants.currentUserId();
    if (userId && userId != micOwner && !loadMicSettings(*userId))
        return;
    MicData mic{userId.value_or(0), speechToText, instantMic, holdToActivateMic};
    rule(mic);
    if (userId) {
        if (!services.tables.mic.upsert(mic))
            return;
        logLine("Mic: ", what, onOrOff(on));
        sendMicSettings();
    }
    showMic(mic);
}

// The two modes exclude each other, and speech is typed while one of them is on.
void KeyboardView::setTriggerMode(const QByteArray &name, bool MicData::*mode, bool MicData::*other, bool on) {
    changeMic(name + (isMicView() ? " → " : " is now "), on, [&](MicData &mic) {
        mic.*mode = on;
        mic.*other = mic.*other && !on;
        mic.speechToText = mic.*mode || mic.*other;
    });
}

// Both messages carry the rows of all users.

void KeyboardView::sendMicSettings() {
    if (const Rows<MicData> rows = services.tables.mic.fetchAll(); !rows.failed())
        sendSettings(services.hub, isMicView() ? "MicData" : "KeyboardMicData",
                     MicDataModel{"create", "MicData", rows});
}

void KeyboardView::sendKeyboardSettings() {
    if (const Rows<KeyboardData> rows = services.tables.keyboard.fetchAll(); !rows.failed())
        sendSettings(services.hub, isMicView() ? "KeyboardData" : "KeyboardMicData",
                     KeyboardDataModel{"create", "KeyboardData", rows});
}

void KeyboardView::loadAccuracy() {
    selectedAccuracy = services.preferences.value<QString>("selectedAccuracy", "Rapid");
}
