/*
 * Shows and changes the current user's microphone and keyboard settings, and the accuracy of voice
 * typing. load() shows the stored values or the standard ones, and appear() stores rows that are
 * missing. The microphone's setters hand a rule to changeMic(), which applies it to the stored row
 * or, without a user, to the shown switches alone. change() stores a row and tells the device in
 * one transaction, and the switches move only after it has succeeded.
 */
#include "Views/Settings/Inputs/KeyboardView.h"

#include "ViewModels/Settings/ShownSettings.h"
#include "Voice/ModelTrial.h"

#include <QFile>

namespace {

// The row for a user who has none yet: all three switches are on.
MicData standardMic(qint64 userId) { return {userId, true, true, true}; }

} // namespace

KeyboardView::KeyboardView(const ScreenServices &services, Face face, VoiceModelDownloadDialog &downloadDialog)
    : downloadDialog(downloadDialog), services(services), face(face) {
    connect(&downloadDialog, &VoiceModelDownloadDialog::accuracyChosen, this, &KeyboardView::loadAccuracy);
    // Without a user load() doesn't touch the switches, so these values stay: all on for the
    // microphone's face, all off for the other.
    speechToText = isMicView();
    instantMic = isMicView();
    holdToActivateMic = isMicView();
}

void KeyboardView::load() {
    loadAccuracy();
    const std::optional<qint64> userId = services.constants.currentUserId();
    if (!userId)
        return;
    // The standard values are only shown here; makeMissingRows() stores them when the screen
    // appears.
    if (const Found<MicData> mic = services.tables.mic.fetch(*userId).orDefault(standardMic(*userId)))
        showMic(*mic);
    if (const Found<KeyboardData> keyboard = services.tables.keyboard.fetch(*userId).orDefault({*userId, true}))
        desktopKeyboardOverlay = keyboard->desktopKeyboardOverlay;
}

void KeyboardView::appear() {
    isExpandedMic = isMicView();
    if (const std::optional<qint64> userId = services.constants.currentUserId())
        makeMissingRows(*userId);
}

void KeyboardView::setDesktopKeyboardOverlay(bool on) {
    if (const std::optional<qint64> userId = services.constants.currentUserId()) {
        // If storing fails, the method returns before the property is set, and the switch keeps
        // its old position.
        if (!change<KeyboardData>(services.tables.keyboard, {*userId}, "KeyboardData",
                                  [on](KeyboardData &keyboard) { keyboard.desktopKeyboardOverlay = on; }))
            return;
        logLine("Keyboard: Desktop Keyboard Overlay is now ", onOrOff(on));
    }
    desktopKeyboardOverlay = on;
}

void KeyboardView::setSpeechToText(bool on) {
    // Switching off clears both modes. Switching on needs one of them: with both off,
    // holdToActivateMic comes on, and with instantMic on alone, nothing else changes.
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
    // An accuracy with an empty model path needs no file and is chosen directly. A file that was
    // refused is offered again like a missing one. The choice isn't stored here then, but by the
    // dialog after the download.
    if (!model.isEmpty() && (!QFile::exists(model) || ModelTrial::isRefused(model, services.preferences)))
        return downloadDialog.offer(accuracy);
    if (!services.preferences.setValue("selectedAccuracy", accuracy))
        tellRefusal(services);
    // Reads the preference back, so after a refusal the choice that is really stored shows.
    loadAccuracy();
}

void KeyboardView::makeMissingRows(qint64 userId) {
    const auto isMissing = [&](auto &table) {
        const auto stored = table.fetch(userId);
        // A failed read doesn't count as missing, or the defaults could replace settings that
        // exist.
        return !stored && !stored.failed();
    };
    if (isMissing(services.tables.mic)) {
        logLine("No Mic settings found → creating defaults (all ON)");
        // The rule changes nothing: the call is there to store the standard row and tell the
        // device of it.
        change<MicData>(services.tables.mic, standardMic(userId), "MicData", [](MicData &) {});
    }
    if (isMissing(services.tables.keyboard)) {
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
    if (!userId) {
        // Without a user nothing is stored. The rule works on a copy of the shown switches, so
        // they still move together, and 0 only fills the place of the user's id.
        MicData moved{0, speechToText, instantMic, holdToActivateMic};
        rule(moved);
        return showMic(moved);
    }
    if (const auto mic = change<MicData>(services.tables.mic, standardMic(*userId), "MicData", rule)) {
        logLine("Mic: ", what, onOrOff(on));
        showMic(*mic);
    }
}

// Stores the change and tells the device.
template <class Record>
std::optional<Record> KeyboardView::change(WholeRowTable<Record> &table, const Record &standard,
                                           const QByteArray &dataType, const std::function<void(Record &)> &rule) {
    std::optional<Record> next;
    // Storing and telling the device must both succeed for the transaction to count.
    const bool isStored = services.tables.db.transaction([&] {
        next = table.change(standard, rule);
        return next && services.settingsPush.changed(dataType, standard.userId);
    });
    if (!isStored)
        tellRefusal(services);
    // `next` may hold a record even if the notice failed after it, so it is returned only when the
    // whole was stored.
    return isStored ? next : std::nullopt;
}

// The two modes exclude each other, and speech is typed while one of them is on.
void KeyboardView::setTriggerMode(const QByteArray &name, bool MicData::*mode, bool MicData::*other, bool on) {
    // Switching Push to Talk on while Push to Start is on gives talk on, start off and speech on.
    // Switching a mode off leaves the other as it is, and speech goes off when neither is left.
    changeMic(name + (isMicView() ? " → " : " is now "), on, [&](MicData &mic) {
        mic.*mode = on;
        mic.*other = mic.*other && !on;
        mic.speechToText = mic.*mode || mic.*other;
    });
}

void KeyboardView::loadAccuracy() {
    // "Rapid" applies until a choice has been stored.
    selectedAccuracy = services.preferences.value<QString>("selectedAccuracy", "Rapid");
}
