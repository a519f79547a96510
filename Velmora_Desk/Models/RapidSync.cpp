#include "Models/RapidSync.h"

namespace {

QString typeOnDevice(const QString &actionType) {
    constexpr std::pair<QLatin1StringView, QLatin1StringView> types[] = {
        {RapidSection::systemActions, QLatin1StringView("System Action")},
        {RapidSection::applications, QLatin1StringView("Application")},
        {RapidSection::macros, QLatin1StringView("Macro")},
        {RapidSection::texts, QLatin1StringView("Text")},
        {RapidSection::delays, QLatin1StringView("Delay")},
    };
    const QString section = normalizeRapidActionSection(actionType);
    for (const auto &[stored, sent] : types) {
        if (section == stored)
            return sent;
    }
    return actionType;
}

} // namespace

QList<RapidActionSequenceModel> RapidTask::steps() const {
    QList<RapidActionSequenceModel> result;
    for (const SelectedAction &row : actions)
        result += row.action;
    return result;
}

RapidData toRapidData(const CategoryCreateModel &category, const QList<RapidActionSequenceModel> &actions) {
    RapidDetail task{.rapidId = category.id, .rapidName = category.rapidTask, .rapidCategoryId = category.categoryId};
    for (const RapidActionSequenceModel &action : actions) {
        task.rapidActions += RapidAction{.actionType = typeOnDevice(action.ActionType),
                                         .actionId = action.ActionId.value_or(action.PositionId.value_or(0)),
                                         .actionName = action.ActionName,
                                         .windows = action.ActionShortcutWindows,
                                         .mac = action.ActionShortcut};
    }
    return {.userId = category.userId, .rapidDetails = {task}};
}

QList<RapidTask> rapidTasksIn(const RapidData &data) {
    QList<RapidTask> tasks;
    for (const RapidDetail &detail : data.rapidDetails) {
        RapidTask task{{.id = detail.rapidId,
                        .userId = data.userId,
                        .rapidTask = detail.rapidName,
                        .categoryId = detail.rapidCategoryId}};
        for (const RapidAction &action : detail.rapidActions) {
            task.actions += SelectedAction{.action = {.Id = QUuid::createUuid(),
                                                      .PositionId = task.actions.size(),
                                                      .UserId = data.userId,
                                                      .RapidId = detail.rapidId,
                                                      .ActionType = action.actionType,
                                                      .ActionName = action.actionName,
                                                      .ActionId = action.actionId,
                                                      .ActionShortcut = action.mac,
                                                      .ActionShortcutWindows = action.windows}};
        }
        tasks += task;
    }
    return tasks;
}
