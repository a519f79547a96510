/*
 * Lists the current user's rapid tasks and turns clicks into running, editing, copying and
 * deleting. load() reads the tasks of the chosen tag into categoriesList, and showTasks() filters
 * those by the search text into visibleTasks without reading again. The actions get an id and look
 * it up with listed(), so an id that has left the list opens, runs or copies nothing. A single
 * click waits in firstClick, which a copy, a delete request or leaving the screen cancels.
 */
#include "Views/RapidTasks/List/RapidTaskListScreen.h"

#include "Input/RapidTaskTrigger.h"
#include "ViewModels/RapidTasksViewModel.h"
#include "ViewModels/ScreenServices.h"

#include <QGuiApplication>
#include <QStyleHints>

namespace {

// More than fits on a card's two lines. A step may be a text of many pages, which would take long to lay out.
constexpr qsizetype longestSummary = 200;

QString actionNamesSummary(const RapidTask &task) {
    QStringList names;
    for (const SelectedAction &step : task.actions)
        names += step.action.ActionName;
    // Cutting comes before replacing, so at most 200 characters are searched for line breaks,
    // however long the steps are.
    return names.join(" → ").left(longestSummary).replace('\n', ' ');
}

} // namespace

RapidTaskListScreen::RapidTaskListScreen(ScreenServices &services, RapidTasksViewModel &viewModel,
                                         RapidTaskTrigger &trigger)
    : services(services), viewModel(viewModel), trigger(trigger) {
    connect(&viewModel, &RapidTasksViewModel::listReady, this, [this] { isLoading = false; });
    // During a sync the list had to wait.
    connect(&services.sync, &DeviceSync::syncedDataArrived, this, [this] { this->viewModel.prepareList(); });
}

void RapidTaskListScreen::appear() {
    isLoading = true;
    // With 0 the toggle gives 0 whatever was chosen before, so each appearance starts with all
    // tags and reads the list.
    selectCategoryChip(0);
    viewModel.prepareList();
}

void RapidTaskListScreen::selectCategoryChip(int categoryId) {
    // With tag 3 chosen, 3 leads back to 0 and 5 leads to 5.
    selectedCategoryID = selectedCategoryID == categoryId ? 0 : categoryId;
    load();
}

void RapidTaskListScreen::openCreateScreen() { services.sideMenu.selectMenuItem("Rapid Task Create"); }

void RapidTaskListScreen::openPersonalizeFromRapid() { services.sideMenu.selectMenuItem("PersonalizeFromRapid"); }

void RapidTaskListScreen::clickTask(qint64 taskId) {
    const auto task = listed(taskId);
    if (!task)
        return;
    // The exchange notes the clicked task in either case. Clicks on 7 and 7 within the interval
    // run the task, while 7 and then 8 are two first clicks.
    if (std::exchange(clickedTask, taskId) == taskId && firstClick.isActive()) {
        firstClick.cancel();
        if (viewModel.checkedUserId())
            trigger.runTask(task->category);
        return;
    }
    const std::chrono::milliseconds timeForSecondClick(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    // Only the id is kept, since the list may be read again before the time is up;
    // openTaskForEdit() looks the task up anew.
    firstClick = services.clock.after(timeForSecondClick, services.main, [this, taskId] { openTaskForEdit(taskId); });
}

void RapidTaskListScreen::copyTaskAndSync(qint64 taskId) {
    firstClick.cancel();
    if (const auto task = listed(taskId))
        viewModel.copyTask(*task);
}

void RapidTaskListScreen::requestDelete(qint64 taskId) {
    firstClick.cancel();
    // Keeps a copy of the task as it was listed when the question came up, so a reload in between
    // doesn't alter what is confirmed.
    taskToDelete = listed(taskId);
    deleteProblem = QString();
    deleteItem = taskToDelete.has_value();
}

void RapidTaskListScreen::confirmDelete() {
    if (!deleteItem)
        return;
    // A task that has left the list in the meantime counts as deleted too, and the question closes
    // without a problem.
    const bool isGone = viewModel.deleteTask(*taskToDelete) || !listed(taskToDelete->category.id);
    // When latest() finds nothing for the copy, the task is taken to have changed. In both cases
    // deleteItem stays true, so the reason can be read.
    if (!isGone)
        deleteProblem = viewModel.latest(*taskToDelete) ? "This task can't be deleted now."
                                                        : "This task has just been changed on the device.";
    deleteItem = !isGone;
}

void RapidTaskListScreen::load() {
    const auto userId = services.constants.currentUserId();
    const auto tasks =
        userId ? services.tables.rapidActions.fetchTasks(*userId, selectedCategoryID) : Rows<RapidTask>();
    // After a failed read the former list stays visible.
    if (tasks.failed())
        return;
    categoriesList = tasks;
    showTasks();
}

void RapidTaskListScreen::showTasks() {
    QList<QVariantMap> entries;
    for (const RapidTask &task : std::as_const(categoriesList)) {
        // An empty search text is contained in every name, so all tasks pass.
        if (task.category.rapidTask.contains(searchText.value(), Qt::CaseInsensitive))
            entries += QVariantMap{{"id", task.category.id},
                                   {"name", task.category.rapidTask},
                                   {"categoryId", task.category.categoryId},
                                   {"summary", actionNamesSummary(task)}};
    }
    visibleTasks.set(entries);
}

std::optional<RapidTask> RapidTaskListScreen::listed(qint64 taskId) const {
    const auto task = std::ranges::find(categoriesList, taskId, [](const RapidTask &each) { return each.category.id; });
    return task == categoriesList.end() ? std::nullopt : std::optional(*task);
}

void RapidTaskListScreen::openTaskForEdit(qint64 taskId) {
    const auto task = listed(taskId);
    if (!task) // the device has just deleted it
        return;
    // Has to be set before the menu item is selected, because the editor reads the chosen task
    // from here when it first appears.
    services.sideMenu.selectedRapidCategory = task->category;
    logLine("sidemenu---------------- ", taskId);
    services.sideMenu.selectMenuItem("Rapid Task Update");
}
