/*
 * Keeps the steps of the edited task in order while they are loaded, appended, dropped, moved and
 * deleted. Each change of the list ends in `renumberSequence`, which brings the positions, the
 * rows and the count into line. Entries of the catalogue are copied under new ids, so one entry
 * can be used several times, and an id tells whether a row or an entry was dragged. `follow`
 * merges a changed original into what the person has made of the list.
 */
#include "Views/RapidTasks/Editor/ActionSequence.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Models/RapidActions.h"

namespace {

// The index of the step with this id; -1 when there is none.
template <class T>
int indexOf(const QList<T> &list, const QString &id) {
    // Text that is no UUID becomes the null id, which matches only an item whose own id is null.
    const auto found = std::ranges::find(list, QUuid::fromString(id), &T::id);
    return found == list.end() ? -1 : int(found - list.begin());
}

QList<QStringList> contentsOf(const QList<RapidActionSequenceModel> &actions) {
    QList<QStringList> contents;
    for (const RapidActionSequenceModel &action : actions)
        contents += contentOf(action);
    return contents;
}

QStringList contentOfStep(const SelectedAction &step) { return contentOf(step.action); }

QList<QStringList> without(QList<QStringList> contents, const QList<QStringList> &others) {
    // Takes out one occurrence for each of the others, so duplicates count: A, A, B without A
    // leaves A, B.
    for (const QStringList &content : others)
        contents.removeOne(content);
    return contents;
}

} // namespace

void ActionSequence::load(const QList<RapidActionSequenceModel> &actions) {
    steps.clear();
    for (const RapidActionSequenceModel &action : actions)
        steps += SelectedAction{.action = action};
    renumberSequence();
}

void ActionSequence::follow(const QList<RapidActionSequenceModel> &before, const QList<RapidActionSequenceModel> &now) {
    const QList<QStringList> former = contentsOf(before), latest = contentsOf(now);
    if (latest == former)
        return;
    // The person has changed nothing yet, so the new steps can simply replace the old ones.
    if (std::ranges::equal(steps, former, {}, contentOfStep))
        return load(now);

    // Finds the first step with this content; the size of the list means that there is none.
    const auto placeOf = [this](const QStringList &content) {
        return std::ranges::find(steps, content, contentOfStep) - steps.begin();
    };
    // Steps that the person has already deleted are not found and are passed over.
    for (const QStringList &gone : without(former, latest))
        if (const qsizetype place = placeOf(gone); place < steps.size())
            steps.remove(place);
    QList<QStringList> added = without(latest, former);
    qsizetype next = steps.size(); // the place of the step that comes after it
    // Goes backwards, so that the step after an added one has been located first. If A, B became
    // A, X, B while the person appended C, then B sets `next` to 1 and X goes there: A, X, B, C.
    // Several new steps in a row keep their order, as each goes in at the same place before the
    // last.
    for (qsizetype index = now.size() - 1; index >= 0; --index) {
        if (added.removeOne(latest[index]))
            steps.insert(next, SelectedAction{.action = now[index]});
        else if (const qsizetype place = placeOf(latest[index]); place < steps.size())
            next = place;
    }
    renumberSequence();
}

void ActionSequence::append(QLatin1StringView section, const QString &name, const QString &mac,
                            const QString &windows) {
    append({.ActionType = section, .ActionName = name, .ActionShortcut = mac, .ActionShortcutWindows = windows});
}

void ActionSequence::deleteSelectedAction(const QString &row) {
    if (const int index = indexOf(steps, row); index >= 0)
        steps.remove(index);
    renumberSequence();
}

void ActionSequence::dropEntered() {
    logLine("Drop entered main drop area");
    isDropTargetHighlighted = true;
}

void ActionSequence::dropExited() {
    logLine("Drop exited main drop area");
    isDropTargetHighlighted = false;
}

void ActionSequence::performDrop(const QString &dragged) {
    logLine("Performing drop in main drop area");
    isDropTargetHighlighted = false;
    // Only the catalogue is searched, so a row dropped on the free space stays where it is.
    const int entry = indexOf(rapidActions, dragged);
    if (entry < 0)
        return logLine("No matching action found for UUID: ", dragged);
    logLine("Dropped action: ", rapidActions[entry].ActionType);
    append(rapidActions[entry]);
}

void ActionSequence::applyRowDrop(const QString &dragged, const QString &target) {
    const int to = indexOf(steps, target);
    if (to < 0)
        return;
    if (const int from = indexOf(steps, dragged); from >= 0) {
        // The row ends up at the target's index: in A, B, C, dropping A on C gives B, C, A, and
        // dropping C on A gives C, A, B.
        moveSequenceRow(from, to - from);
    } else if (const int entry = indexOf(rapidActions, dragged); entry >= 0) {
        steps.insert(to, stepLike(rapidActions[entry]));
        renumberSequence();
    }
}

bool ActionSequence::moveSequenceRow(int from, int by) {
    const int to = from + by;
    // In a list of three, row 1 can move by 1 but not by 2, as index 3 is past the end.
    if (by == 0 || to < 0 || to >= steps.size())
        return false;
    steps.move(from, to);
    renumberSequence();
    return true;
}

void ActionSequence::logSelectedAction(const QString &row) const {
    const int index = indexOf(steps, row);
    if (index < 0)
        return;
    const RapidActionSequenceModel &action = steps[index].action;
    logLine("action-----type------ActionType---> ", action.ActionType);
    logLine("action-----type------id--->  ", uuidText(action.id));
    logLine("action-----type------positionid--->  Optional(", index, ")");
}

void ActionSequence::append(const RapidActionSequenceModel &pattern) {
    steps += stepLike(pattern);
    renumberSequence();
    // Comes after the renumbering, so listeners find the new row in place. Loading and dropping
    // onto a row do not send it.
    Q_EMIT appended();
}

SelectedAction ActionSequence::stepLike(const RapidActionSequenceModel &pattern) const {
    // The position is left out here, because `renumberSequence` sets it once the step is in the
    // list.
    return {.action = {.Id = QUuid::createUuid(),
                       .ActionType = pattern.ActionType,
                       .ActionName = pattern.ActionName,
                       .ActionShortcut = pattern.ActionShortcut,
                       .ActionShortcutWindows = pattern.ActionShortcutWindows}};
}

void ActionSequence::renumberSequence() {
    qint64 position = 0;
    // Positions run from 0 without gaps: after the second of three steps is deleted, the third
    // gets 1.
    for (SelectedAction &step : steps)
        step.action.PositionId = position++;
    rows.set(steps, [](const SelectedAction &step) {
        return QVariantMap{{"id", QString(uuidText(step.id))}, {"name", step.action.ActionName}};
    });
    count = int(steps.size());
}
