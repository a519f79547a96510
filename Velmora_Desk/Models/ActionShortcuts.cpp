#include "Models/ActionShortcuts.h"

#include "Base/KeyCodes.h"
#include "Base/Text.h"
#include "Models/RapidTasks.h"
#include "Models/SystemFunctions.h"

#include <QHash>

namespace {

using AppNames = QHash<QString, QString>; // by folded name

const AppNames &macToWindowsAppNames() {
    static const AppNames names = {{"textedit", "notepad"},
                                   {"adobe photoshop", "Photoshop"},
                                   {"safari", "Microsoft Edge"},
                                   {"google chrome", "Chrome"}};
    return names;
}

const AppNames &windowsToMacAppNames() {
    static const AppNames names = {{"wordpad", "TextEdit"},
                                   {"notepad", "TextEdit"},
                                   {"microsoft edge", "Safari"},
                                   {"photoshop", "Adobe Photoshop"},
                                   {"chrome", "Google Chrome"}};
    return names;
}

QString foldApplicationName(const QString &name) {
    QString folded = foldedName(name);
    if (folded.endsWith(u".app"))
        folded.chop(4);
    return folded;
}

QString mapApplicationName(const QString &name, const AppNames &names) {
    return names.value(foldApplicationName(name), name);
}

ActionShortcuts deriveApplicationNames(const QString &mac, const QString &windows) {
    const auto isSame = [](const QString &a, const QString &b) {
        return foldApplicationName(a) == foldApplicationName(b);
    };
    ActionShortcuts names{mac, windows};
    if (mac.isEmpty() || isSame(mac, windows))
        names.mac = mapApplicationName(windows.isEmpty() ? mac : windows, windowsToMacAppNames());
    if (windows.isEmpty() || isSame(windows, names.mac))
        names.windows = mapApplicationName(names.mac, macToWindowsAppNames());
    return names;
}

QStringList partsOf(const QString &shortcut) { return shortcut.split(u'+', Qt::SkipEmptyParts); }

} // namespace

ActionShortcuts deriveActionShortcuts(const QString &actionType, const QString &mac, const QString &windows) {
    ActionShortcuts forms{mac.trimmed(), windows.trimmed()};
    const QString section = normalizeRapidActionSection(actionType);

    if (section == RapidSection::applications)
        return deriveApplicationNames(forms.mac, forms.windows);

    if (section == RapidSection::systemActions || section == RapidSection::macros) {
        const bool fits =
            isKeyCodeShortcut(forms.mac) || (section == RapidSection::systemActions && systemFunctionNamed(forms.mac));
        if (!fits && !forms.windows.isEmpty())
            forms.mac = windowsShortcutToMac(forms.windows);
        if (forms.windows.isEmpty())
            forms.windows = macShortcutToWindows(forms.mac);
        return forms;
    }

    if (forms.mac.isEmpty())
        forms.mac = forms.windows;
    if (forms.windows.isEmpty())
        forms.windows = forms.mac;
    return forms;
}

QString windowsShortcutToMac(const QString &shortcut) {
    if (const SystemFunction *function = systemFunctionOnWindows(shortcut.trimmed()))
        return function->name.toString();
    QStringList codes;
    for (const QString &part : partsOf(shortcut)) {
        if (const auto code = KeyCodes::fromWindowsName(part.trimmed()))
            codes += QString::number(*code);
    }
    return codes.join(u'+');
}

QString macShortcutToWindows(const QString &shortcut) {
    if (const SystemFunction *function = systemFunctionNamed(shortcut.trimmed()))
        return function->windows.toString();
    QStringList names;
    for (const quint16 code : keyCodesOf(shortcut))
        names += KeyCodes::windowsName(code);
    return names.contains(QString()) ? QString() : names.join(" + ");
}

bool isKeyCodeShortcut(const QString &text) {
    return !text.trimmed().isEmpty() && keyCodesOf(text).size() == partsOf(text).size();
}

QList<quint16> keyCodesOf(const QString &shortcut) {
    QList<quint16> codes;
    for (const QString &part : partsOf(shortcut)) {
        bool isNumber;
        const int code = part.toInt(&isNumber);
        if (isNumber && code >= 0 && code <= 0xffff)
            codes += quint16(code);
    }
    return codes;
}

QString applicationNameFromActionName(const QString &actionName) {
    const QString name = actionName.trimmed();
    return name.startsWith(u"open ", Qt::CaseInsensitive) ? name.sliced(5).trimmed() : name;
}
