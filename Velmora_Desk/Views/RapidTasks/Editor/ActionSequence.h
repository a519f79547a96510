#pragma once

#include "Models/RapidTasks.h"
#include "State/EntryList.h"
#include "State/Exposed.h"
#include "State/Published.h"

// The steps of the task that is being edited, in their order. Rows and entries of the catalogue go by their ids, as
// text.
class ActionSequence : public QObject {
    Q_OBJECT
    PUBLISHED(int, count, 0)
    PUBLISHED(bool, isDropTargetHighlighted, false)

    // Each has its `id` and `name`.
    EXPOSED(EntryList, rows)

public:
    // `rapidActions` are the entries that may be dropped on it.
    explicit ActionSequence(const QList<RapidActionSequenceModel> &rapidActions) : rapidActions(rapidActions) {}

    const QList<SelectedAction> &selectedActions() const { return steps; }

    void load(const QList<RapidActionSequenceModel> &actions);
    // The steps that were loaded have become these. What the person has done to the list stays.
    void follow(const QList<RapidActionSequenceModel> &before, const QList<RapidActionSequenceModel> &now);
    void append(QLatin1StringView section, const QString &name, const QString &mac, const QString &windows);
    Q_INVOKABLE void deleteSelectedAction(const QString &row);

    // Entries of the catalogue that are dropped on the free space of the list go to its end.
    Q_INVOKABLE void dropEntered();
    Q_INVOKABLE void dropExited();
    Q_INVOKABLE void performDrop(const QString &dragged);

    // A row takes the place of the target; an entry of the catalogue goes before it.
    Q_INVOKABLE void applyRowDrop(const QString &dragged, const QString &target);
    // Moves a row down by so many places, for the keyboard. False when the list ends before that.
    Q_INVOKABLE bool moveSequenceRow(int from, int by);

    Q_INVOKABLE void logSelectedAction(const QString &row) const;

Q_SIGNALS:
    void appended();

private:
    void append(const RapidActionSequenceModel &pattern);
    SelectedAction stepLike(const RapidActionSequenceModel &pattern) const;
    void renumberSequence();

    const QList<RapidActionSequenceModel> &rapidActions;
    QList<SelectedAction> steps;
};
