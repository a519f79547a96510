#pragma once

#include "Models/Widgets.h"
#include "State/Published.h"

struct ScreenServices;

// The user's rapid tasks of one tag, on offer as widgets.
class RapidTaskShelf : public QObject {
    Q_OBJECT
    PUBLISHED(int, selectedCategoryID, 1)
    PUBLISHED(bool, isRapidLoadComplete, false) // false while the device's tasks are still arriving

public:
    struct Pair {
        WidgetModel square, wide;
    };

    explicit RapidTaskShelf(const ScreenServices &services) : services(services) {}

    const QList<Pair> &pairs() const { return tasks; }

    void fetchCategories();
    Q_INVOKABLE void selectRapidCategory(int categoryId);

Q_SIGNALS:
    // Another tag has been chosen.
    void changed();

private:
    const ScreenServices &services;
    QList<Pair> tasks;
};
