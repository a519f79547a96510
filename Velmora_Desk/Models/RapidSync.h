#pragma once

#include "Models/RapidTasks.h"

// A step of a rapid task on its way between the computer and the device.
struct RapidAction {
    QString actionType; // "System Action", "Application", "Macro", "Text" or "Delay"
    qint64 actionId = 0;
    QString actionName;
    QString windows;
    QString mac;
    RECORD(RapidAction, actionType, actionId, actionName, windows, mac)
};

struct RapidDetail {
    qint64 rapidId = 0;
    QString rapidName;
    qint64 rapidCategoryId = 0;
    QList<RapidAction> rapidActions;
    RECORD(RapidDetail, rapidId, rapidName, rapidCategoryId, rapidActions)
};

struct RapidData {
    qint64 userId = 0;
    QList<RapidDetail> rapidDetails;
    RECORD(RapidData, userId, rapidDetails)
};

// "RapidData": rapid tasks, in both directions.
struct RapidDataSyncModel {
    QString method;
    QString dataType;
    QList<RapidData> rapidData;
    RECORD(RapidDataSyncModel, method, dataType, rapidData)
};

struct RapidTriggerInnerData {
    qint64 categoryId = 0;
    qint64 rapidId = 0;
    QString rapidName;
    RECORD(RapidTriggerInnerData, categoryId, rapidId, rapidName)
};

// "RapidTriggerData" with the method "open": the device asks to run a rapid task.
struct RapidTriggerDataModel {
    QString dataType;
    QString method;
    RapidTriggerInnerData rapidTriggerData;
    RECORD(RapidTriggerDataModel, dataType, method, rapidTriggerData)
};

// A rapid task with its steps.
struct RapidTask {
    CategoryCreateModel category;
    QList<SelectedAction> actions;

    QList<RapidActionSequenceModel> steps() const;
};

// A stored task as it travels to the device, in an element of its own.
RapidData toRapidData(const CategoryCreateModel &category, const QList<RapidActionSequenceModel> &actions);

// The tasks in an element that came from the device.
QList<RapidTask> rapidTasksIn(const RapidData &data);
