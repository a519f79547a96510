#include "ViewModels/RapidTasksViewModel.h"

#include "Hub/DefaultRapidTasksManager.h"
#include "ViewModels/Personalize/PersonalizeViewModel.h"
#include "ViewModels/ScreenServices.h"

namespace {

constexpr auto loadDelay = 200ms;
constexpr auto savedNoticeTime = 2s;

} // namespace

void RapidTasksViewModel::prepareList() {
    personalize.sendApplications();
    loading = services.clock.after(loadDelay, services.main, [this] {
        if (services.sync.syncPhase() == DeviceSyncPhase::syncing)
            return; // the device's tasks are still arriving
        defaults.createDefaultTasks();
        Q_EMIT listReady();
        if (const auto userId = services.constants.currentUserId())
            services.settingsPush.changed("RapidData", *userId);
    });
}

void RapidTasksViewModel::prepareEditor() {
    defaults.createDefaultTasks();
    personalize.sendApplications();
    services.applications.refresh();
}

bool RapidTasksViewModel::copyTask(const CategoryCreateModel &task) {
    return change(
        [&](qint64 userId) { return isStored(task) && services.tables.rapidActions.duplicateCategory(task, userId); });
}

// Also removes the task's widget from the device's home screen.
bool RapidTasksViewModel::deleteTask(const CategoryCreateModel &task) {
    const bool isDeleted = change(
        [&](qint64 userId) { return isStored(task) && services.tables.rapidActions.deleteCategory(task.id, userId); });
    if (isDeleted)
        personalize.generateLayoutModel();
    return isDeleted;
}

bool RapidTasksViewModel::change(const std::function<bool(qint64 userId)> &edit) {
    const auto userId = checkedUserId();
    return userId && services.tables.db.transaction(
                         [&] { return edit(*userId) && services.settingsPush.changed("RapidData", *userId); });
}

bool RapidTasksViewModel::isStored(const CategoryCreateModel &task) const {
    const auto stored = services.tables.rapidActions.fetchCategoryById(task.id, task.userId);
    return stored && toLine(*stored) == toLine(task);
}

void RapidTasksViewModel::finishSubmission() {
    returning = services.clock.after(savedNoticeTime, services.main,
                                     [this] { services.sideMenu.selectMenuItem("Rapid Tasks"); });
}

std::optional<qint64> RapidTasksViewModel::checkedUserId() const {
    const auto userId = services.constants.currentUserId();
    if (!userId)
        logLine("Validation failed: Missing userId");
    return userId;
}
