#pragma once

#include "Models/Shortcuts.h"
#include "State/EntryList.h"
#include "State/Exposed.h"

#include <QPointF>

class ApplicationViewModel;

// The shortcuts that the device shows for the selected application, in its order. Shortcuts and macros go by their
// `key`, which is also the token of their drag: their ids overlap.
class ShortcutGrid : public QObject {
    Q_OBJECT
    EXPOSED(EntryList, tiles)

public:
    explicit ShortcutGrid(ApplicationViewModel &model);

    // For a tile, here or elsewhere: {key, id, name, iconName, isAlreadySelected}.
    QVariantMap describe(const ShortcutData &item) const;

    Q_INVOKABLE bool holds(const QString &key) const;
    // Drops the shortcut or macro in the place of the nearest tile. `centres` are those of all tiles, in order.
    Q_INVOKABLE bool performDrop(const QString &key, QPointF point, const QVariantList &centres);
    // Puts the shortcut or macro at this place, or moves it there. An index beyond the end means the end.
    Q_INVOKABLE bool place(const QString &key, int index);
    Q_INVOKABLE void deleteShortcut(const QString &key);

private:
    ApplicationViewModel &model;
};
