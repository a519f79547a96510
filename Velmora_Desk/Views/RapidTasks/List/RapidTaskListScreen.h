#pragma once

#include "Base/Clock.h"
#include "Models/RapidSync.h"
#include "State/EntryList.h"
#include "State/Exposed.h"
#include "State/Published.h"
#include "State/Screen.h"

class RapidTasksViewModel;
class RapidTaskTrigger;
struct ScreenServices;

// The current user's rapid tasks: to find, open, run, copy and delete.
class RapidTaskListScreen : public Screen {
    Q_OBJECT
    PUBLISHED(QString, searchText)
    PUBLISHED(int, selectedCategoryID, 0) // 0: all tags
    PUBLISHED(bool, isLoading, true)
    PUBLISHED(bool, deleteItem, false) // the question is shown
    PUBLISHED(QString, deleteProblem)  // or, in its place, why the task was not deleted

    // Each has its `id`, `name`, `categoryId` and `summary`.
    EXPOSED(EntryList, visibleTasks)

public:
    RapidTaskListScreen(ScreenServices &services, RapidTasksViewModel &viewModel, RapidTaskTrigger &trigger);

    void load() override;
    void appear() override;
    void disappear() override { firstClick.cancel(); }

    // Shows only the tasks with this tag; choosing the same one again shows all.
    Q_INVOKABLE void selectCategoryChip(int categoryId);

    Q_INVOKABLE void openCreateScreen();
    Q_INVOKABLE void openPersonalizeFromRapid();

    // Two clicks run the task. A single one opens it, once it is too late for a second.
    Q_INVOKABLE void clickTask(qint64 taskId);
    Q_INVOKABLE void copyTaskAndSync(qint64 taskId);

    Q_INVOKABLE void requestDelete(qint64 taskId);
    Q_INVOKABLE void cancelDelete() { deleteItem = false; }
    Q_INVOKABLE void confirmDelete();

private:
    void showTasks();
    std::optional<RapidTask> listed(qint64 taskId) const;
    void openTaskForEdit(qint64 taskId);

    ScreenServices &services;
    RapidTasksViewModel &viewModel;
    RapidTaskTrigger &trigger;

    QList<RapidTask> categoriesList; // of the chosen tag
    std::optional<RapidTask> taskToDelete;
    qint64 clickedTask = 0;
    Timer firstClick;
    const QPropertyNotifier searching = searchText.addNotifier([this] { showTasks(); });
};
