#include "ViewModels/RapidTasksViewModel.h"

#include "Hub/DefaultRapidTasksManager.h"
#include "Models/RapidActions.h"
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
        services.tables.db.transaction([this] { // the device gets one list, also when there are new tasks
            defaults.createDefaultTasks();
            const auto userId = services.constants.currentUserId();
            return !userId || services.settingsPush.changed("RapidData", *userId);
        });
        Q_EMIT listReady();
    });
}

void RapidTasksViewModel::prepareEditor() {
    defaults.createDefaultTasks();
    personalize.sendApplications();
    services.applications.refresh();
}

Found<RapidTask> RapidTasksViewModel::latest(const RapidTask &seen) const {
    const auto task = services.tables.rapidActions.fetchCategoryById(seen.category.id, seen.category.userId);
    const auto steps = services.tables.rapidActions.fetchActions(seen.category.userId, seen.category.id);
    if (!task || steps.failed())
        return {.error = task.error + steps.error};
    RapidTask now{*task};
    for (const RapidActionSequenceModel &step : steps)
        now.actions += SelectedAction{.action = step};
    const auto isSame = [](const SelectedAction &one, const SelectedAction &other) {
        return contentOf(one.action) == contentOf(other.action);
    };
    if (task->rapidTask != seen.category.rapidTask && !std::ranges::equal(now.actions, seen.actions, isSame))
        return {};
    return {now};
}

bool RapidTasksViewModel::copyTask(const RapidTask &seen) {
    return change(seen.category.userId, [&] {
        const auto task = latest(seen);
        return task && services.tables.rapidActions.duplicateCategory(task->category, task->category.userId);
    });
}

// Also removes the task's widget from the device's home screen.
bool RapidTasksViewModel::deleteTask(const RapidTask &seen) {
    const qint64 id = seen.category.id, userId = seen.category.userId;
    const bool isDeleted =
        change(userId, [&] { return latest(seen) && services.tables.rapidActions.deleteCategory(id, userId); });
    if (isDeleted)
        personalize.generateLayoutModel();
    return isDeleted;
}

bool RapidTasksViewModel::change(qint64 userId, const std::function<bool()> &edit) {
    return services.tables.db.transaction([&] {
        if (!edit() || !services.settingsPush.changed("RapidData", userId))
            return false;
        const Outcome renamed = services.tables.personalize.takeUpTaskNames(userId);
        return renamed && (renamed.changedRows == 0 || services.settingsPush.changed("PersonalizeData", userId));
    });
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
