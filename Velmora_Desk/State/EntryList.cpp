#include "State/EntryList.h"

#include <algorithm>

namespace {

// Whether both tell of the same thing, which may have changed. Entries with an `id` go by that.
bool isSame(const QVariantMap &before, const QVariantMap &after) {
    return before.contains("id") ? before["id"] == after["id"] : before == after;
}

} // namespace

void EntryList::set(const QList<QVariantMap> &newEntries) {
    // Entries come or go just before the end that both lists share; elsewhere they are changed.
    const int before = rowCount(), after = int(newEntries.size());
    const int sameEnd =
        int(std::mismatch(entries.crbegin(), entries.crend(), newEntries.crbegin(), newEntries.crend(), isSame).first -
            entries.crbegin());
    const int place = std::min(before, after) - sameEnd;

    if (after < before) {
        beginRemoveRows({}, place, place + before - after - 1);
        entries.remove(place, before - after);
        endRemoveRows();
    } else if (after > before) {
        beginInsertRows({}, place, place + after - before - 1);
        entries = entries.first(place) + newEntries.sliced(place, after - before) + entries.sliced(place);
        endInsertRows();
    }
    for (int row = 0; row < after; ++row) {
        if (std::exchange(entries[row], newEntries[row]) != newEntries[row])
            Q_EMIT dataChanged(index(row), index(row));
    }
    if (after != before)
        Q_EMIT countChanged();
}
