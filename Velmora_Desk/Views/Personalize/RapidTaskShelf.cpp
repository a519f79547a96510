/*
 * Offers the stored tasks of the selected category as pairs of widgets, a 2x2 and a 1x2 for each
 * task.
 */
#include "Views/Personalize/RapidTaskShelf.h"

#include "ViewModels/Personalize/WidgetFactory.h"
#include "ViewModels/Personalize/WidgetGrid.h"
#include "ViewModels/ScreenServices.h"

void RapidTaskShelf::selectRapidCategory(int categoryId) {
    selectedCategoryID = categoryId;
    fetchCategories();
    Q_EMIT changed();
}

void RapidTaskShelf::fetchCategories() {
    isRapidLoadComplete = services.sync.syncPhase() != DeviceSyncPhase::syncing;
    const auto userId = services.constants.currentUserId();
    const auto stored = userId ? services.tables.rapidActions.fetchCategories(*userId, selectedCategoryID)
                               : Rows<CategoryCreateModel>();
    // A failed read returns before the clear, so the pairs of the last good read stay on offer.
    if (stored.failed())
        return;
    tasks.clear();
    for (const CategoryCreateModel &task : stored)
        tasks += {withLastingId(*makeRapidWidgetModel(task, WidgetSize::medium_2x2)),
                  withLastingId(*makeRapidWidgetModel(task, WidgetSize::semiMedium_1x2))};
}
