#pragma once

#include "Models/RapidSync.h"
#include "State/Screen.h"
#include "Views/Applications/Adding/AppApplicationDialog.h"
#include "Views/RapidTasks/Editor/ActionCatalogue.h"
#include "Views/RapidTasks/Editor/ActionEditors.h"
#include "Views/RapidTasks/Editor/ActionSequence.h"

class RapidTasksViewModel;

// The editor of a rapid task: of a new one, or of the one that was chosen in the list. Whatever the device makes of
// that meanwhile shows here, but for what the person has changed.
class RapidTaskScreen : public Screen {
    Q_OBJECT
    PUBLISHED(QString, rapidNameText)
    PUBLISHED(int, selectedCategoryID, -1) // -1: none yet; a device may have stored a task with 0
    PUBLISHED(QString, validationMessages) // what the task still lacks, a line for each thing, or why it isn't stored
    PUBLISHED(bool, isValidationError, false)
    PUBLISHED(bool, showToast, false) // it has been saved

    // The one layer over the editor: "applications", "validation", "macroValidation", "saved", or none.
    PUBLISHED(QString, editorOverlay)

    Q_PROPERTY(QString submitLabel READ submitLabel CONSTANT)
    EXPOSED(ActionCatalogue, catalogue)
    EXPOSED(ActionSequence, sequence)
    EXPOSED(ActionEditors, editors)
    EXPOSED(AppApplicationDialog, appDialog)

public:
    enum class Mode { create, edit };

    RapidTaskScreen(Mode mode, ScreenServices &services, RapidTasksViewModel &viewModel,
                    const ApplicationLookup &lookup, ApplicationAdder &adder);

    void load() override;
    void appear() override;

    QString submitLabel() const { return mode == Mode::create ? "Create" : "Update"; }

    Q_INVOKABLE void addApplicationAction(const QString &name);

    Q_INVOKABLE void submitRapidTask();
    // Closes the validation card that is seen.
    Q_INVOKABLE void dismissValidationCard();

private:
    void followAuthor();
    void loadSelectedTask();
    bool followStoredTask();
    bool saveRapidTask();
    bool updateRapidTask();
    QString storingProblem() const;
    bool insertTask(qint64 userId);
    CategoryCreateModel taskAsEntered(qint64 id, qint64 userId) const;
    void resetEditor();

    const Mode mode;
    ScreenServices &services;
    RapidTasksViewModel &viewModel;
    std::optional<qint64> author; // who has begun here, whoever uses the device by now; none once he is deleted
    QProperty<QString> refusal;   // why a complete task could not be stored
    bool isNew = true;            // it has not appeared yet
    // The task that is being changed, as it was stored when it was last read. None also when it could not be read:
    // saving would overwrite it.
    std::optional<RapidTask> loadedTask;
};
