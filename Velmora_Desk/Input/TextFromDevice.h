#pragma once

#include "Hub/DataCentralManager.h"
#include "Platform/Input/InputEvents.h"

#include <QSet>

// Types what is typed on the device ("KeyboardTypingData"), and pastes its texts ("ClipboardPaste"). Main thread only.
class TextFromDevice : public QObject {
public:
    // Keeps what is copied next, for so long, from being sent back to the device, and this text also later.
    using IgnoreClipboard = std::function<void(Clock::Duration, const QString &text)>;
    TextFromDevice(DataCentralManager &hub, InputEvents &input, IgnoreClipboard ignoreClipboard);
    ~TextFromDevice() override { releaseAll(); }

    // Lets go of the keys that are held. Happens by itself when the device goes.
    void releaseAll();

private:
    void type(const QString &text);
    void holdKey(const QString &name, bool down);
    void paste(const QString &text);

    InputEvents &input;
    const IgnoreClipboard ignoreClipboard;
    QSet<quint16> heldKeys;
};
