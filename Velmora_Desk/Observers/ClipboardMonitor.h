#pragma once

#include "Base/Clock.h"
#include "Hub/DataCentralManager.h"
#include "Platform/Clipboard.h"
#include "Platform/InputEvents.h"

// Sends every new text that the person copies to the device, and pastes those that the device sends. Main thread only.
class ClipboardMonitor {
public:
    ClipboardMonitor(DataCentralManager &hub, Clock &clock, Queue &main, Clipboard &clipboard, InputEvents &input);

    // What is on the clipboard already is never sent.
    void start();
    void stop();

private:
    void checkPasteboard();
    void handleClipboardPaste(const Message &message);

    DataCentralManager &hub;
    Clock &clock;
    Queue &main;
    Clipboard &clipboard;
    InputEvents &input;
    Clock::Duration ignoreClipboardUntil{0};
    QString lastText;
    Subscription changes;
};

// What kind of text it is: "link", "code", "text" or "others".
QString classifyClipboardText(const QString &text);
