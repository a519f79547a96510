/*
 * Turns typing and paste messages from the hub into input on this computer. A typing message
 * either carries text, which is typed or read as a marker for a special key, or says that a named
 * key goes down or up. Keys that are down stay in heldKeys until their release arrives, and
 * whatever is left there is let go when the hub reports the end of input or this object is
 * destroyed. A pasted text is announced to ignoreClipboard first, so that it does not travel back
 * to the device.
 */
#include "Input/TextFromDevice.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Input/KeyShortcuts.h"
#include "Input/MouseDataHandler.h"
#include "Models/Clipboard.h"
#include "Models/Keys.h"

#include <QRegularExpression>

namespace {

constexpr auto name = "#####-----DataCentralManager-----SPP----";
constexpr auto pasteTime = 2500ms;
constexpr int mostBackspaces = 100;

// How many backspaces "{BACKSPACE}" or "{BACKSPACE:3}" asks for.
std::optional<int> backspacesIn(const QString &text) {
    // The anchors keep a marker inside longer text, as in "a{BACKSPACE}", from counting; that is
    // typed as it stands.
    static const QRegularExpression pattern(R"(^\{BACKSPACE(?::(\d+))?\}$)");
    const auto match = pattern.match(text);
    if (!match.hasMatch())
        return std::nullopt;
    const QString count = match.captured(1);
    // Capped as a double before it becomes an int, so a number too long for an int can't overflow:
    // "{BACKSPACE:250}" gives 100, "{BACKSPACE}" gives 1 and "{BACKSPACE:0}" gives none.
    return count.isEmpty() ? 1 : int(std::min(count.toDouble(), double(mostBackspaces)));
}

// Modifier names win over key names, and the Windows names are tried last.
std::optional<quint16> keyNamed(const QString &name) {
    if (const auto modifier = modifierNamed(name))
        return modifier;
    const auto key = KeyCodes::fromName(name);
    return key ? key : KeyCodes::fromWindowsName(name);
}

} // namespace

TextFromDevice::TextFromDevice(DataCentralManager &hub, InputEvents &input, IgnoreClipboard ignoreClipboard)
    : input(input), ignoreClipboard(std::move(ignoreClipboard)) {
    hub.onMain("KeyboardTypingData", [this](const Message &message) {
        const auto data = message.as<KeyboardTypingDataModel>();
        if (data && data->method == "typing")
            type(data->typedKeys);
        else if (data && (data->method == "keyDown" || data->method == "keyUp"))
            holdKey(data->typedKeys, data->method == "keyDown");
    });
    hub.onMain("ClipboardPaste", [this](const Message &message) {
        if (const auto request = message.as<ClipboardPasteRequest>())
            paste(request->content);
        else
            logLine(name, "⚠️ ClipboardPaste decode failed");
    });
    connect(&hub, &DataCentralManager::inputEnded, this, &TextFromDevice::releaseAll);
}

void TextFromDevice::releaseAll() {
    // The set is emptied before the keys are posted, so a second call finds nothing to release.
    for (const quint16 key : std::exchange(heldKeys, {}))
        input.postKey(key, false);
}

void TextFromDevice::type(const QString &text) {
    if (text.isEmpty()) {
        logLine(name, "⚠️ Nothing to type");
    } else if (const auto backspaces = backspacesIn(text)) {
        for (int press = 0; press < *backspaces; ++press)
            pressKeys(input, {KeyCodes::Delete});
    } else if (text == "{ESC}") {
        pressKeys(input, {KeyCodes::Escape});
    } else if (text == "\n") {
        pressKeys(input, {KeyCodes::Return});
    } else {
        input.typeText(text);
    }
}

void TextFromDevice::holdKey(const QString &name, bool down) {
    const auto key = keyNamed(name);
    // Besides unknown names, this drops a second press of a held modifier and the release of one
    // that isn't held. Other keys may go down again while held, and each press is posted.
    if (!key || (modifierOf(*key) && down == heldKeys.contains(*key))) // a modifier is held once
        return;
    if (down)
        heldKeys.insert(*key);
    else
        heldKeys.remove(*key);
    input.postKey(*key, down);
    if (down && modifierOf(*key))
        input.pressModifiers();
}

void TextFromDevice::paste(const QString &text) {
    logLine(name, "ClipboardPaste content: ", text.size(), " characters");
    // Comes before the paste, so that the clipboard is already being ignored when the text gets
    // there.
    input.afterKeys([this, text] { ignoreClipboard(pasteTime, text); });
    input.paste(text);
    input.afterKeys([length = text.size()] { logLine(name, "✅ Pasted: ", length, " characters"); });
}
