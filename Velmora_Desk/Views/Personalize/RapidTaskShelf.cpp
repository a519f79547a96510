#include "Views/Personalize/RapidTaskShelf.h"

#include "Hub/DefaultRapidTasksManager.h"
#include "ViewModels/Personalize/WidgetFactory.h"
#include "ViewModels/ScreenServices.h"

RapidTaskShelf::RapidTaskShelf(ScreenServices &services, DefaultRapidTasksManager &defaults)
    : services(services), defaults(defaults) {
    connect(&defaults, &DefaultRapidTasksManager::defaultRapidTasksCreated, this,
            [this] { loadRapidTasksForCurrentUser(false); });
}

void RapidTaskShelf::loadRapidTasksForCurrentUser(bool shouldSeedDefaults) {
    if (!services.constants.currentUserId())
        return finishRapidLoad();
    if (shouldSeedDefaults)
        defaults.createDefaultTasks();
    beginLoad(400ms);
}

void RapidTaskShelf::selectRapidCategory(int categoryId) {
    selectedCategoryID = categoryId;
    beginLoad(500ms);
}

void RapidTaskShelf::beginLoad(Clock::Duration untilSecondLook) {
    isRapidLoadComplete = false;
    fetchCategories();
    nextLook = services.clock.after(untilSecondLook, services.main, [this] { confirmRapidLoad(); });
}

void RapidTaskShelf::confirmRapidLoad() {
    if (!tasks.isEmpty()) {
        isRapidLoadComplete = true;
        return;
    }
    fetchCategories();
    nextLook = services.clock.after(1s, services.main, [this] { finishRapidLoad(); });
}

void RapidTaskShelf::finishRapidLoad() {
    fetchCategories();
    isRapidLoadComplete = true;
}

void RapidTaskShelf::fetchCategories() {
    tasks.clear();
    if (const auto userId = services.constants.currentUserId()) {
        for (const CategoryCreateModel &task :
             services.tables.rapidActions.fetchCategories(*userId, selectedCategoryID))
            tasks += {*makeRapidWidgetModel(task, WidgetSize::medium_2x2),
                      *makeRapidWidgetModel(task, WidgetSize::semiMedium_1x2)};
        logLine("#####-----PersonalizeView----fetchCategories userId=", *userId,
                " categoryId=", selectedCategoryID.value(), " results=", tasks.size());
    }
    Q_EMIT changed();
}
