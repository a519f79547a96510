#pragma once

#include "Models/Record.h"

// A rapid task: a named list of steps that the user runs from the device or the computer.
struct CategoryCreateModel {
    qint64 id = 0; // below 1: not stored yet
    qint64 userId = 0;
    QString rapidTask;     // its name
    qint64 categoryId = 0; // 1 to 5, the tag that it is filed under
    RECORD(CategoryCreateModel, KEY("Id", id), KEY("UserId", userId), KEY("RapidTask", rapidTask),
           KEY("CategoryId", categoryId))
};

// The kinds of steps.
namespace RapidSection {
inline constexpr QLatin1StringView systemActions("systemActions"); // see SystemFunctions.h
inline constexpr QLatin1StringView applications("applicationSection");
inline constexpr QLatin1StringView macros("macrosSection"); // key shortcuts
inline constexpr QLatin1StringView texts("textSection");    // to type, or links to open
inline constexpr QLatin1StringView delays("delaySection");  // in seconds
} // namespace RapidSection

// The section that a step's type means in one of its many spellings; a type that is none stays as it is.
QString normalizeRapidActionSection(const QString &type);

// One step of a rapid task.
struct RapidActionSequenceModel {
    QUuid id = QUuid::createUuid(); // tells this value from others in lists; neither stored nor sent
    std::optional<QUuid> Id;
    std::optional<qint64> PositionId; // its place in the task, from 0
    std::optional<qint64> UserId;
    std::optional<qint64> RapidId; // the task's id
    QString ActionType;            // one of RapidSection
    QString ActionName;
    std::optional<qint64> ActionId;
    QString ActionShortcut;        // what to do on a Mac
    QString ActionShortcutWindows; // what to do on Windows
    RECORD(RapidActionSequenceModel, Id, PositionId, UserId, RapidId, ActionType, ActionName, ActionId, ActionShortcut,
           ActionShortcutWindows)
};

// A step as a row of the editors.
struct SelectedAction {
    QUuid id = QUuid::createUuid();
    RapidActionSequenceModel action;
    bool isDropTarget = false;
};

// The list of system actions that the editors offer.
struct RapidActionsData {
    QList<RapidActionSequenceModel> rapidActions;
    RECORD(RapidActionsData, rapidActions)
};
