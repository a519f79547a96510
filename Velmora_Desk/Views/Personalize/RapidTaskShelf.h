#pragma once

#include "Base/Clock.h"
#include "Models/Widgets.h"
#include "State/Published.h"

class DefaultRapidTasksManager;
struct ScreenServices;

// The user's rapid tasks of one tag, on offer as widgets. A tag without any is said to be empty only after a second
// look: its tasks may be on their way.
class RapidTaskShelf : public QObject {
    Q_OBJECT
    PUBLISHED(int, selectedCategoryID, 1)
    PUBLISHED(bool, isRapidLoadComplete, false)

public:
    struct Pair {
        WidgetModel square, wide;
    };

    RapidTaskShelf(ScreenServices &services, DefaultRapidTasksManager &defaults);

    const QList<Pair> &pairs() const { return tasks; }

    void loadRapidTasksForCurrentUser(bool shouldSeedDefaults);
    Q_INVOKABLE void selectRapidCategory(int categoryId);
    // Reads them now, and takes that for the answer.
    void finishRapidLoad();

Q_SIGNALS:
    void changed();

private:
    void beginLoad(Clock::Duration untilSecondLook);
    void confirmRapidLoad();
    void fetchCategories();

    ScreenServices &services;
    DefaultRapidTasksManager &defaults;
    QList<Pair> tasks;
    Timer nextLook;
};
