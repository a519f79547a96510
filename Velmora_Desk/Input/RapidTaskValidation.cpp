/*
 * Checks whether a rapid task can run here, without opening or pressing anything. The steps are
 * taken in the order of their positions, each judged by the rules for its type, and the first that
 * fails supplies the message. An empty string means that all of them passed.
 */
#include "Input/RapidTaskValidation.h"

#include "Base/KeyCodes.h"
#include "Input/ApplicationResolution.h"
#include "Input/DeviceNumber.h"
#include "Input/RapidActionRunner.h"
#include "Models/ActionShortcuts.h"
#include "Models/SystemFunctions.h"

namespace {

QString nameOf(const RapidActionSequenceModel &action) {
    return action.ActionName.isEmpty() ? "This action" : action.ActionName.trimmed();
}

QString validateRapidAction(const RapidActionSequenceModel &action, const QList<InstalledApplication> &installed) {
    const QString type = action.ActionType;
    if (type.isEmpty())
        return "Rapid task stopped: invalid action type.";
    const QString name = nameOf(action);
    const ActionShortcuts forms = deriveActionShortcuts(type, action.ActionShortcut, action.ActionShortcutWindows);
    // The Mac form wins; the Windows form stands in when there is none.
    const QString value = forms.mac.isEmpty() ? forms.windows : forms.mac;
    const QString notAvailable = "Rapid task stopped: '" + name + "' is not available.";
    const QString notOnThisMac = notAvailableHere(action);

    if (type == RapidSection::texts) // one of blanks is stored empty, and skipped
        return {};
    if (type == RapidSection::delays)
        return deviceNumber(value) ? QString() : notAvailable;
    if (type == RapidSection::applications) {
        // Without a value, the application is looked for by what the step's own name says.
        const QString application = value.isEmpty() ? applicationNameFromActionName(name) : value;
        if (application.isEmpty())
            return notAvailable;
        return resolveApplication(application, installed) ? QString() : notOnThisMac;
    }
    const bool isMacro = type == RapidSection::macros;
    // No page is known yet, so guided steps are asked with an empty address: here it only matters
    // that there is a count. "Tab (x3)" gives 3 and passes, while a count of 0 is not enough. Key
    // names count for macros alone, and a step of a type not handled above fails here.
    const bool canRun =
        (isMacro || type == RapidSection::systemActions) &&
        (guidedTabCount(name, {}) || parseTabRepeatCount(name).value_or(0) >= 1 || isKeyCodeShortcut(value) ||
         systemFunctionNamed(value) || (isMacro && KeyCodes::fromName(value)));
    return canRun ? QString() : notOnThisMac;
}

} // namespace

QString notAvailableHere(const RapidActionSequenceModel &action) {
    return "Rapid task stopped: '" + nameOf(action) + "' is not available on this Mac.";
}

// `actions` is a copy, so sorting it leaves the caller's order alone.
QString validateRapidActions(QList<RapidActionSequenceModel> actions, const QList<InstalledApplication> &installed) {
    sortByPosition(actions);
    for (const RapidActionSequenceModel &action : std::as_const(actions)) {
        if (const QString message = validateRapidAction(action, installed); !message.isEmpty())
            return message;
    }
    return {};
}
