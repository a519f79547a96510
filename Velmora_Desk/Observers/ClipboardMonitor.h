#pragma once

#include "Base/Clock.h"
#include "Hub/DataCentralManager.h"
#include "Platform/Windows/Clipboard.h"

// Sends every new text that the person copies to the device. Main thread only.
class ClipboardMonitor {
public:
    ClipboardMonitor(DataCentralManager &hub, Clock &clock, Queue &main, Clipboard &clipboard);

    // What is on the clipboard already is never sent.
    void start();
    void stop();

    // Call it before putting a text of the device on the clipboard: what is copied within `duration` is not sent, nor
    // that text when it comes back there later.
    void ignoreClipboardFor(Clock::Duration duration, const QString &text);

private:
    void checkPasteboard();

    DataCentralManager &hub;
    Clock &clock;
    Queue &main;
    Clipboard &clipboard;
    Clock::Duration ignoreClipboardUntil{0};
    QString lastText;
    Subscription changes;
};

// What kind of text it is: "link", "code", "text" or "others".
QString classifyClipboardText(const QString &text);
