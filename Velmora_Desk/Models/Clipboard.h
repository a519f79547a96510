#pragma once

#include "Models/Record.h"

// "clipBoard": text that was copied on this computer. Only to the device.
struct ClipboardDataRequest {
    QString method;
    QString dataType;
    QString content;
    QString contentType; // "link", "code", "text" or "others"
    RECORD(ClipboardDataRequest, method, dataType, content, contentType)
};

// "ClipboardPaste": text to paste into the program in front. Only from the device.
using ClipboardPasteRequest = ClipboardDataRequest;
