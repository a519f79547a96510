#pragma once

#include "Input/KeyCaptureModel.h"
#include "State/EntryList.h"
#include "State/Exposed.h"
#include "State/Published.h"

class ApplicationViewModel;
class ShortcutGrid;

// The macros of the selected application, and the form in which a new one is named and recorded.
class MacrosSection : public QObject {
    Q_OBJECT
    PUBLISHED(bool, isExpanded, false)
    PUBLISHED(qint64, selectedMacroID, 0) // to be deleted; 0: none
    PUBLISHED(bool, isCreating, false)
    PUBLISHED(QString, macroName)
    PUBLISHED(QString, alertMessage) // what the form still lacks; shown while it is not empty
    // As `ShortcutGrid::describe` gives them.
    EXPOSED(EntryList, tiles)
    EXPOSED(KeyCaptureModel, keys)

public:
    MacrosSection(ApplicationViewModel &model, const ShortcutGrid &grid);

    Q_INVOKABLE void setExpanded(bool expanded);
    Q_INVOKABLE void toggleMacroSelection(qint64 macroId);
    Q_INVOKABLE void deleteSelectedMacro();

    Q_INVOKABLE void toggleCreation();
    Q_INVOKABLE void saveMacro();
    Q_INVOKABLE void resetCreation();

private:
    ApplicationViewModel &model;
};
