#pragma once

#include "State/Exposed.h"
#include "ViewModels/ScreenServices.h"
#include "Views/Voice/VoiceModelDownloadDialog.h"

// The keyboard and the microphone of the device, and how accurate voice typing is to be.
class KeyboardView : public Screen {
    Q_OBJECT
    PUBLISHED(bool, isExpandedMic, false)
    PUBLISHED(bool, desktopKeyboardOverlay, false)
    PUBLISHED(bool, speechToText, false)
    PUBLISHED(bool, instantMic, false)
    PUBLISHED(bool, holdToActivateMic, false)
    PUBLISHED(QString, selectedAccuracy)
    EXPOSED(VoiceModelDownloadDialog &, downloadDialog)
    Q_PROPERTY(bool isMicView READ isMicView CONSTANT)

public:
    // The second face shows the microphone alone.
    enum class Face { keyboard, mic };

    KeyboardView(const ScreenServices &services, Face face, VoiceModelDownloadDialog &downloadDialog);

    void load() override;
    void appear() override;
    void disappear() override { downloadDialog.closeDialog(); }

    Q_INVOKABLE void setDesktopKeyboardOverlay(bool on);
    Q_INVOKABLE void setSpeechToText(bool on);
    Q_INVOKABLE void setPushToStart(bool on);
    Q_INVOKABLE void setPushToTalk(bool on);

    // `accuracy` is "Rapid", "Standard" or "Accurate". If its model isn't here yet, its download is offered first.
    Q_INVOKABLE void selectAccuracy(const QString &accuracy);

    bool isMicView() const { return face == Face::mic; }

private:
    void makeMissingRows(qint64 userId);
    void showMic(const MicData &mic);
    void changeMic(const QByteArray &what, bool on, const std::function<void(MicData &)> &rule);
    template <class Record>
    std::optional<Record> change(WholeRowTable<Record> &table, const Record &standard, const QByteArray &dataType,
                                 const std::function<void(Record &)> &rule);
    void setTriggerMode(const QByteArray &name, bool MicData::*mode, bool MicData::*other, bool on);
    void loadAccuracy();

    const ScreenServices &services;
    const Face face;
};
