/*
 * Holds a rapid task while it is created or edited, and stores it on submit. Two bindings derive
 * the validation text and the one visible overlay from other properties, so the handlers only set
 * flags. load() compares the editor with what is stored by now, while appear() fills in the chosen
 * task the first time. submitRapidTask() writes through viewModel.change(), then either raises the
 * validation card or empties the editor and shows the toast. In edit mode loadedTask is the base
 * that both the entered and the newly stored values are compared with.
 */
#include "Views/RapidTasks/Editor/RapidTaskScreen.h"

#include "ViewModels/RapidTasksViewModel.h"
#include "ViewModels/ScreenServices.h"

RapidTaskScreen::RapidTaskScreen(Mode mode, ScreenServices &services, RapidTasksViewModel &viewModel,
                                 const ApplicationLookup &lookup, ApplicationAdder &adder)
    : catalogue(services, lookup), sequence(catalogue.rapidActions()), editors(sequence), appDialog(services, adder),
      mode(mode), services(services), viewModel(viewModel), author(viewModel.checkedUserId()) {
    // The refusal shows only when nothing is lacking. With a tag chosen, no name and one step, the
    // text has two lines: the one for the name and the one for the sequences.
    validationMessages.setBinding([this] {
        QStringList messages;
        if (rapidNameText.value().isEmpty())
            messages += "Please Fill the Name Field.";
        if (selectedCategoryID < 0)
            messages += "Please Select the Tag.";
        if (sequence.count < 2)
            messages += "Please Create Atleast 2 Sequences.";
        if (const QString unadded = editors.unaddedMessages; !unadded.isEmpty())
            messages += unadded;
        return messages.isEmpty() ? refusal.value() : messages.join('\n');
    });
    // The order of the tests is the priority: the application dialog covers a validation card, and
    // the toast comes last. An empty string means no overlay.
    editorOverlay.setBinding([this]() -> QString {
        if (appDialog.isShown)
            return "applications";
        if (isValidationError)
            return "validation";
        if (editors.isMacroValidationError)
            return "macroValidation";
        return showToast ? "saved" : "";
    });
}

void RapidTaskScreen::load() {
    followAuthor();
    catalogue.loadApplications(author.value_or(0));
    followStoredTask();
}

void RapidTaskScreen::appear() {
    viewModel.prepareEditor();
    catalogue.loadSystemActions();
    // Clearing isNew here keeps a later appearance from loading the chosen task again over what
    // has been entered.
    if (std::exchange(isNew, false) && mode == Mode::edit)
        loadSelectedTask();
}

void RapidTaskScreen::addApplicationAction(const QString &name) {
    sequence.append(RapidSection::applications, "Open " + name, name, name);
    logLine("Added application: Open ", name);
}

void RapidTaskScreen::submitRapidTask() {
    // After a success the fields are empty, so a repeated submit would bring up the validation
    // card over the toast.
    if (showToast)
        return;
    // An old refusal is part of validationMessages, and both ways of storing stop while that text
    // isn't empty. Left in place, it would block every retry.
    refusal = QString();
    const bool isStored = mode == Mode::create ? saveRapidTask() : updateRapidTask();
    if (!isStored && validationMessages.value().isEmpty())
        refusal = storingProblem();
    isValidationError = !isStored;
    if (isValidationError)
        return;
    resetEditor();
    showToast = true;
    viewModel.finishSubmission();
}

// Picks the flag in the order of editorOverlay. If both are set, the first call uncovers the macro
// card and the second closes it.
void RapidTaskScreen::dismissValidationCard() {
    (isValidationError ? isValidationError : editors.isMacroValidationError) = false;
}

// A later profile may get his number. In a sync, all are away for a moment.
void RapidTaskScreen::followAuthor() {
    const auto user = services.tables.users.getUserById(author.value_or(0));
    // A failed read doesn't prove a deletion, so the author stays. Once he is reset nothing here
    // sets him again, and a new task can't be saved any more.
    if (!user && !user.failed() && services.sync.syncPhase() != DeviceSyncPhase::syncing)
        author.reset();
}

void RapidTaskScreen::loadSelectedTask() {
    const auto &task = services.sideMenu.selectedRapidCategory;
    if (!task)
        return;
    rapidNameText = task->rapidTask;
    selectedCategoryID = int(task->categoryId);
    // If this finds nothing, the name and tag from the list still show, but updateRapidTask()
    // refuses to store.
    loadedTask = viewModel.latest({*task});
    sequence.load(loadedTask ? loadedTask->steps() : QList<RapidActionSequenceModel>());
}

// Takes over what the device has made of the task since, but for what the person has changed in the same time. False
// when the task is there no more.
bool RapidTaskScreen::followStoredTask() {
    const auto stored = loadedTask ? viewModel.latest(*loadedTask) : Found<RapidTask>();
    if (!stored)
        return false;
    const CategoryCreateModel &before = loadedTask->category, &now = stored->category;
    // A field that still equals the base was not touched and takes the stored value. If "Mail" was
    // loaded and "Post" is stored now, an untouched "Mail" becomes "Post", while a typed "Letters"
    // stays.
    if (rapidNameText.value() == before.rapidTask)
        rapidNameText = now.rapidTask;
    if (selectedCategoryID.value() == before.categoryId)
        selectedCategoryID = int(now.categoryId);
    sequence.follow(loadedTask->steps(), stored->steps());
    // This comes last, because `before` refers into loadedTask and the comparisons above need the
    // old base.
    loadedTask = stored;
    return true;
}

bool RapidTaskScreen::saveRapidTask() {
    if (!validationMessages.value().isEmpty()) {
        logLine("Validation failed: Missing rapidNameText, selectedCategoryID, or insufficient actions");
        return false;
    }
    // The profile may have been deleted since load(), so it is checked once more before the task
    // is stored for it.
    followAuthor();
    return author && viewModel.change(*author, [&] { return insertTask(*author); });
}

bool RapidTaskScreen::insertTask(qint64 userId) {
    return services.tables.rapidTasks.insertRapidTask(taskAsEntered(0, userId), sequence.selectedActions()).has_value();
}

bool RapidTaskScreen::updateRapidTask() {
    if (!validationMessages.value().isEmpty() || !loadedTask) {
        logLine("Validation failed: Missing rapidNameText, selectedCategoryID, insufficient actions, or selected "
                "category");
        return false;
    }
    // Whose the task is doesn't depend on the profile that the device has switched to.
    const qint64 id = loadedTask->category.id, userId = loadedTask->category.userId;
    return viewModel.change(userId, [&] {
        CategoryActionDBManager &tasks = services.tables.rapidActions;
        // Merging first lets the values read on the next line include the stored changes to
        // whatever the person left alone. Otherwise the update would write the old ones back.
        if (followStoredTask())
            return tasks.updateCategory(taskAsEntered(id, userId), sequence.selectedActions());
        // The device has put another task in its place: both stay.
        return tasks.fetchCategoryById(id, userId) && insertTask(userId);
    });
}

QString RapidTaskScreen::storingProblem() const {
    if (mode == Mode::create && !author)
        return "Its profile has been deleted meanwhile.";
    if (loadedTask) {
        const auto &task = loadedTask->category;
        const auto stored = services.tables.rapidActions.fetchCategoryById(task.id, task.userId);
        // Only a read that worked and found nothing counts as a deletion; a failed one gets the
        // general message below.
        if (!stored && !stored.failed())
            return "This task has been deleted meanwhile.";
    }
    return "This task can't be stored now.";
}

CategoryCreateModel RapidTaskScreen::taskAsEntered(qint64 id, qint64 userId) const {
    return {.id = id, .userId = userId, .rapidTask = rapidNameText, .categoryId = selectedCategoryID};
}

void RapidTaskScreen::resetEditor() {
    // Without loadedTask, a later load() has nothing to follow and can't fill the emptied fields
    // again.
    loadedTask.reset();
    rapidNameText = QString();
    selectedCategoryID = -1;
    sequence.load({});
    catalogue.reset();
    editors.reset();
}
