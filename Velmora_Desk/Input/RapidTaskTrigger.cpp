#include "Input/RapidTaskTrigger.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Input/RapidTaskValidation.h"

namespace {

// The tasks that may be meant, the likeliest first: those of the name, then the one with the id, then the only one of
// the category.
QList<CategoryCreateModel> tasksMeant(const RapidTriggerInnerData &wanted, const QList<CategoryCreateModel> &tasks) {
    const auto isWantedId = [&](const CategoryCreateModel &task) {
        return wanted.rapidId > 0 && task.id == wanted.rapidId;
    };
    const auto isOfCategory = [&](const CategoryCreateModel &task) {
        return wanted.categoryId > 0 && task.categoryId == wanted.categoryId;
    };
    QList<CategoryCreateModel> meant;
    for (const CategoryCreateModel &task : tasks) {
        if (foldedName(task.rapidTask) == foldedName(wanted.rapidName))
            meant += task;
    }
    std::ranges::stable_sort(meant, std::greater(), [&](const CategoryCreateModel &task) {
        return 2 * isWantedId(task) + isOfCategory(task);
    });
    std::ranges::copy_if(tasks, std::back_inserter(meant), isWantedId);
    if (std::ranges::count_if(tasks, isOfCategory) == 1)
        meant += *std::ranges::find_if(tasks, isOfCategory);
    return meant;
}

} // namespace

RapidTaskTrigger::RapidTaskTrigger(DataCentralManager &hub, const AppConstants &constants,
                                   CategoryActionDBManager &tasks, const ApplicationLauncher &launcher,
                                   RapidActionRunner &runner, SlowWorker &worker, Queue &main)
    : tasks(tasks), launcher(launcher), runner(runner), worker(worker), main(main) {
    hub.onMain("RapidTriggerData", [this, &constants](const Message &message) {
        const auto data = message.as<RapidTriggerDataModel>();
        const auto userId = constants.currentUserId();
        if (data && data->method == "open" && userId)
            this->worker.post([this, wanted = data->rapidTriggerData, id = *userId] { trigger(wanted, id); });
    });
}

void RapidTaskTrigger::runTask(const CategoryCreateModel &task) {
    worker.post([this, task] { run(task); });
}

void RapidTaskTrigger::trigger(const RapidTriggerInnerData &wanted, qint64 userId) {
    for (const CategoryCreateModel &task : tasksMeant(wanted, tasks.fetchCategories(userId, 0))) {
        if (run(task))
            return;
    }
}

// Runs the task, or tells the person why it can't run. False when the task has no steps.
bool RapidTaskTrigger::run(const CategoryCreateModel &task) {
    const Rows<RapidActionSequenceModel> actions = tasks.fetchActions(task.userId, task.id);
    if (actions.isEmpty())
        return actions.failed(); // then no other task runs in its place
    const QString message = validateRapidActions(actions, launcher.installed());
    const auto stop = [this, id = task.id](const QString &message) { // which names the step
        logLine("❌ Task ", id, " was stopped");
        main.post([this, message] { Q_EMIT validationFailed(message); });
    };
    if (!message.isEmpty()) {
        stop(message);
    } else {
        logLine("⚙️ Executing automation for task ", task.id, "...");
        runner.runRapidActions(actions, stop);
    }
    return true;
}
