#include "Views/Applications/Details/MacrosSection.h"

#include "ViewModels/Applications/ApplicationViewModel.h"
#include "Views/Applications/Grid/ShortcutGrid.h"

MacrosSection::MacrosSection(ApplicationViewModel &model, const ShortcutGrid &grid) : model(model) {
    connect(&model, &ApplicationViewModel::changed, this, [this, &model, &grid] {
        tiles.set(model.appMacros(), std::bind_front(&ShortcutGrid::describe, &grid));
        if (std::ranges::count(model.appMacros(), selectedMacroID, &ShortcutData::id) == 0)
            selectedMacroID = 0;
    });
}

void MacrosSection::setExpanded(bool expanded) {
    isExpanded = expanded;
    selectedMacroID = 0;
    resetCreation();
}

void MacrosSection::toggleMacroSelection(qint64 macroId) { selectedMacroID = selectedMacroID == macroId ? 0 : macroId; }

void MacrosSection::deleteSelectedMacro() { model.deleteMacro(selectedMacroID); }

void MacrosSection::toggleCreation() {
    if (isCreating)
        return resetCreation();
    selectedMacroID = 0;
    isCreating = true;
}

void MacrosSection::saveMacro() {
    const QString name = macroName.value().trimmed();
    if (name.isEmpty())
        alertMessage = "Please Fill Macro Name Field.";
    else if (keys.pressedKeys().isEmpty())
        alertMessage = "Please Enter KEYSTROKES.";
    else if (model.createMacro(name, keys.displayKeysText(), keys.keyCodesText()))
        resetCreation();
}

void MacrosSection::resetCreation() {
    keys.setCaptureEnabled(false);
    keys.clear();
    macroName = QString();
    isCreating = false;
}
