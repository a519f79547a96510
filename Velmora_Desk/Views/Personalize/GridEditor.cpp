/*
 * Turns the model's grid into a list of entries for the view, and turns the person's gestures into
 * drops on the model. A drag runs from startDrag through dropUpdated to performDrop, and endDrag
 * closes the session; moveWidget goes the same way by itself for the keyboard.
 */
#include "Views/Personalize/GridEditor.h"

#include "ViewModels/Personalize/PersonalizeViewModel.h"
#include "Views/Personalize/WidgetEntry.h"

GridEditor::GridEditor(PersonalizeViewModel &model, DataCentralManager &hub)
    : drawer(model, hub), model(model), drops(model) {
    // The drawer goes first: showWidgets asks it which widgets it hides, and that depends on its
    // new place.
    connect(&model, &PersonalizeViewModel::changed, this, [this] {
        drawer.update();
        showWidgets();
    });
    // The drawer also closes when a view of it is made, which may be in the middle of showing the widgets.
    connect(&drawer, &AppDrawer::expansionChanged, this, &GridEditor::showWidgets, Qt::QueuedConnection);
}

// A widget that stays keeps its place in the list. So it glides to its new cell, and keeps the keyboard.
void GridEditor::showWidgets() {
    QList<PlacedWidget> all = placedWidgets(model.gridWidgets());
    // Sorts by the position in the list shown now. New widgets are not found, so they share the
    // end position and follow in grid order: with A, B shown and C, B, A on the grid, the result
    // is A, B, C.
    std::ranges::stable_sort(all, {}, [&shown = widgets.all()](const PlacedWidget &one) {
        const QString token = dragToken(one.widget);
        return std::ranges::find(shown, token, [](const QVariantMap &entry) { return entry["token"].toString(); });
    });
    widgets.set(all, [this](const PlacedWidget &one) {
        return widgetEntry(one.widget, {{"x", one.anchor.x}, {"y", one.anchor.y}, {"isHidden", drawer.hides(one)}});
    });
}

std::optional<PlacedWidget> GridEditor::placed(const QString &id) const {
    return findWidget(model.gridWidgets(), {.id = QUuid(id)});
}

void GridEditor::deleteWidget(const QString &id) {
    if (const auto shown = placed(id))
        model.change([&](HomeScreen &home) {
            // Looked up again in the home screen that is being changed, as the removal needs the
            // widget as it is placed there.
            const auto widget = findWidget(home.grid, shown->widget);
            if (widget)
                removeWidget(home.grid, *widget);
            return widget.has_value();
        });
}

void GridEditor::moveWidget(const QString &id, int columns, int rows) {
    const auto from = placed(id);
    if (!from)
        return;
    const auto inside = [](int index) { return std::clamp(index, 0, gridDimension - 1); };
    model.startDragSession(from->widget);
    // Each step counts from the starting cell, and the first drop that succeeds ends the search.
    // From column 0 with columns 1 it tries column 1, then 2, held at the last one.
    for (int steps = 1; steps < gridDimension; ++steps)
        if (drops.performDrop(dragToken(from->widget),
                              {inside(from->anchor.x + steps * columns), inside(from->anchor.y + steps * rows)}))
            break;
    endDrag();
}

void GridEditor::startDrag(const QString &id) {
    if (const auto from = placed(id))
        model.startDragSession(from->widget);
}

void GridEditor::dropUpdated(const QString &token, QPointF place) {
    const auto cell = WidgetDropDelegate::gridPosition(place);
    // Outside the cells the feedback is empty, which clears both the highlight and the drawer's
    // hover.
    const auto [anchor, isDrawerHovered] = cell ? drops.dropEntered(token, *cell) : WidgetDropDelegate::Feedback();
    drawer.isDrawerHovered = isDrawerHovered;
    if (anchor) {
        const WidgetSize size = model.draggingWidget()->size;
        highlight = QRect(anchor->x, anchor->y, columnsOf(size), rowsOf(size));
    } else {
        highlight = QRect();
    }
}

void GridEditor::dropExited() {
    // Clears only what is shown; the session stays open, so the widget can be dragged back in.
    highlight = QRect();
    drawer.isDrawerHovered = false;
}

void GridEditor::performDrop(const QString &token, QPointF place) {
    if (const auto cell = WidgetDropDelegate::gridPosition(place))
        drops.performDrop(token, *cell);
}

void GridEditor::endDrag() {
    dropExited();
    model.clearDragSession("GridEditor.endDrag");
}
