#pragma once

#include "Hub/DataCentralManager.h"
#include "Platform/Input/InputEvents.h"

#include <QSet>

// Types what is typed on the device ("KeyboardTypingData"), and pastes its texts ("ClipboardPaste"). Main thread only.
class TextFromDevice : public QObject {
public:
    // `ignoreClipboard` keeps what is copied next, for so long, from being sent back to the device.
    TextFromDevice(DataCentralManager &hub, InputEvents &input, std::function<void(Clock::Duration)> ignoreClipboard);
    ~TextFromDevice() override { releaseAll(); }

    // Lets go of the keys that are held. Happens by itself when the device goes.
    void releaseAll();

private:
    void type(const QString &text);
    void holdKey(const QString &name, bool down);
    void paste(const QString &text);

    InputEvents &input;
    const std::function<void(Clock::Duration)> ignoreClipboard;
    QSet<quint16> heldKeys;
};
