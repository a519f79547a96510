#pragma once

#include "Models/Record.h"

// "KeyboardTypingData", from the device: a text to type ("typing"), or a key to hold or let go ("keyDown", "keyUp").
struct KeyboardTypingDataModel {
    QString method;
    QString dataType;
    QString typedKeys;
    RECORD(KeyboardTypingDataModel, method, dataType, typedKeys)
};

struct KeyDetails {
    qint64 id = 0;
    QString name;    // of the shortcut or the gesture
    QString windows; // the keys as shown
    QString macKey;  // the keys as pressed, or the gesture's value
    RECORD(KeyDetails, id, name, windows, macKey)
};

// "ShortcutsKeyData", from the device: a shortcut to run. "SwipeAndTapData": a gesture on its touch screen.
struct ShortcutsKeyData {
    QString method;
    QString dataType;
    KeyDetails keyDetails;
    RECORD(ShortcutsKeyData, method, dataType, keyDetails)
};
