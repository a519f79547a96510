#include "Models/RapidActions.h"

#include "Models/ActionShortcuts.h"

RapidActionSequenceModel normalizeRapidAction(const RapidActionSequenceModel &action) {
    RapidActionSequenceModel result = action;
    result.id = QUuid::createUuid();
    result.ActionType = normalizeRapidActionSection(action.ActionType);

    ActionShortcuts forms{action.ActionShortcut, action.ActionShortcutWindows};
    const bool isBlank = forms.mac.trimmed().isEmpty() && forms.windows.trimmed().isEmpty();
    if (isBlank && result.ActionType == RapidSection::applications)
        forms.mac = forms.windows = applicationNameFromActionName(action.ActionName);
    forms = deriveActionShortcuts(result.ActionType, forms.mac, forms.windows);
    result.ActionShortcut = forms.mac;
    result.ActionShortcutWindows = forms.windows;
    return result;
}

QList<RapidActionSequenceModel> normalizeRapidActionSequence(const QList<RapidActionSequenceModel> &actions) {
    QList<RapidActionSequenceModel> result;
    for (const RapidActionSequenceModel &action : actions)
        result += normalizeRapidAction(action);
    return result;
}

QList<SelectedAction> normalizeSelectedActions(const QList<SelectedAction> &actions) {
    QList<SelectedAction> result;
    for (const SelectedAction &selected : actions)
        result += SelectedAction{.action = normalizeRapidAction(selected.action)};
    return result;
}

QStringList contentOf(const RapidActionSequenceModel &action) {
    return {action.ActionType, action.ActionName, action.ActionShortcut, action.ActionShortcutWindows};
}
