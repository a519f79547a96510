#pragma once

#include "ViewModels/Personalize/WidgetGrid.h"

class PersonalizeViewModel;
struct HomeScreen;

// What becomes of the widget that is being dragged when it is held or let go over the picture of the home screen. Each
// function gets the token that the drag carries; with any but that of the dragged widget, nothing happens.
class WidgetDropDelegate {
public:
    // The picture's measures.
    static constexpr qreal cellSize = 110, spacing = 2.5;

    struct Feedback {
        std::optional<GridPosition> highlightedPosition; // the anchor that the widget would get
        bool isDrawerHovered = false;                    // the drawer would take it
    };

    explicit WidgetDropDelegate(PersonalizeViewModel &model) : model(model) {}

    // The cell at a place of the picture; none outside of it.
    static std::optional<GridPosition> gridPosition(QPointF place);

    Feedback dropEntered(const QString &token, GridPosition cell) const;
    // False when the drop was refused.
    bool performDrop(const QString &token, GridPosition cell);

    // The drawer's own view, once it is on the grid, takes applications. What else is held over it goes to the grid.
    bool validateDrawerDrop(const QString &token) const;
    void performDrawerDrop(const QString &token);

private:
    std::optional<WidgetModel> resolveDraggingItem(const QString &token) const;
    static bool drop(HomeScreen &home, const WidgetModel &widget, GridPosition cell);
    static bool relocateDrawer(WidgetGrid &grid, const WidgetModel &application, GridPosition cell);

    PersonalizeViewModel &model;
};
