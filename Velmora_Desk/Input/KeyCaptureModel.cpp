/*
 * Records a key combination from key events and gives it as stored codes and as readable text.
 * While capture is on, press() adds each new key to two parallel lists, names and codes, from
 * which the texts are made; a repeated key that is no modifier turns capture off. What was
 * recorded stays until clear() or the next startKeyCapture().
 */
#include "Input/KeyCaptureModel.h"

#include "Base/KeyCodes.h"
#include "Platform/Input/KeyPress.h"
#include "Platform/Input/MacShortcuts.h"

namespace {

constexpr qsizetype mostKeys = 5;

// The key's name on this computer: Control is stored as a Mac's Command key.
QString nameOf(quint16 code) {
    return KeyCodes::recordedName(code == KeyCodes::Command ? quint16(KeyCodes::Control) : code);
}

} // namespace

void KeyCaptureModel::setCaptureEnabled(bool enabled) {
    if (std::exchange(isEnabled, enabled) != enabled)
        Q_EMIT captureChanged();
}

void KeyCaptureModel::startKeyCapture() {
    clear();
    setCaptureEnabled(true);
}

void KeyCaptureModel::press(const QKeyEvent &event) {
    // A held key repeats by itself; if that counted as a second press, holding a key would end the
    // recording.
    const auto key = isEnabled && !event.isAutoRepeat() ? keyPressIn(event) : std::nullopt;
    if (!key)
        return;
    if (seen.contains(key->code))
        return setCaptureEnabled(key->isModifier);
    // Noted before the limit is checked: a sixth key isn't recorded, but pressing it again still
    // ends the recording.
    seen += key->code;
    if (keyCodes.size() == mostKeys)
        return;
    keyCodes += key->code;
    names += key->character.isEmpty() ? nameOf(key->code) : key->character;
    Q_EMIT keysChanged();
}

void KeyCaptureModel::clear() {
    names.clear();
    keyCodes.clear();
    seen.clear();
    Q_EMIT keysChanged();
}

QString KeyCaptureModel::keyCodesText() const {
    // A Control that would do something else if it were stored as Command is stored as Control.
    Modifiers modifiers;
    bool isForMac = true;
    for (const quint16 code : keyCodes) {
        // Each key is judged with the modifiers pressed before it, and one with its own meaning is
        // enough to turn every Command in the list into Control.
        isForMac &= !hasOwnMeaning(modifiers, code);
        modifiers |= modifierOf(code);
    }
    QStringList codes;
    for (const quint16 code : keyCodes)
        codes += QString::number(code == KeyCodes::Command && !isForMac ? quint16(KeyCodes::Control) : code);
    return codes.join('+');
}

QString KeyCaptureModel::displayKeysText() const {
    QStringList shown;
    for (qsizetype index = 0; index < keyCodes.size(); ++index) {
        const quint16 code = keyCodes[index];
        const bool showsItsName = code == KeyCodes::CapsLock || KeyCodes::recordedName(code).isEmpty();
        const QString windowsName = showsItsName ? QString() : KeyCodes::windowsName(code);
        const QString upper = names[index].toUpper();
        // toUpper() makes "SS" of it, and the changed length gives that away.
        const bool hasCapital = upper.size() == names[index].size(); // ß has none
        shown += !windowsName.isEmpty() ? windowsName : hasCapital ? upper : names[index];
    }
    return shown.join(" + ");
}
