#include "ViewModels/RapidTasksViewModel.h"

#include "Hub/DefaultRapidTasksManager.h"
#include "Hub/SettingsPush.h"
#include "ViewModels/Personalize/PersonalizeViewModel.h"
#include "ViewModels/ScreenServices.h"

namespace {

constexpr auto loadDelay = 200ms;
constexpr auto sendAfterLoading = 100ms;
constexpr auto sendAfterChange = 200ms;
constexpr auto layoutAfterDeleting = 2s;
constexpr auto savedNoticeTime = 2s;

} // namespace

void RapidTasksViewModel::prepareList() {
    personalize.sendApplications();
    loading = services.clock.after(loadDelay, services.main, [this] {
        defaults.createDefaultTasks();
        Q_EMIT listReady();
        sendRapidData(sendAfterLoading);
    });
}

void RapidTasksViewModel::prepareEditor() {
    defaults.createDefaultTasks();
    personalize.sendApplications();
    services.applications.refresh();
}

bool RapidTasksViewModel::copyTask(const CategoryCreateModel &task) {
    sendRapidData(sendAfterChange);
    const auto userId = checkedUserId();
    return userId && services.tables.rapidActions.duplicateCategory(task, *userId);
}

bool RapidTasksViewModel::deleteTask(qint64 taskId) {
    sendRapidData(sendAfterChange);
    const auto userId = checkedUserId();
    if (!userId)
        return false;
    layout = services.clock.after(layoutAfterDeleting, services.main, [this] { personalize.rapidTasksChanged(); });
    return services.tables.rapidActions.deleteCategory(taskId, *userId);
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

void RapidTasksViewModel::sendRapidData(Clock::Duration delay) {
    sending = services.clock.after(delay, services.worker, [&services = services, &push = push] {
        const auto userId = services.constants.currentUserId();
        if (userId && services.sync.syncPhase() != DeviceSyncPhase::syncing)
            push.changed("RapidData", *userId);
    });
}
