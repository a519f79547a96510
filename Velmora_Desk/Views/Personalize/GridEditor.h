#pragma once

#include "ViewModels/Personalize/WidgetDropDelegate.h"
#include "Views/Personalize/AppDrawer.h"

#include <QRect>

// The picture of the device's home grid, and what the person does to the widgets on it.
class GridEditor : public QObject {
    Q_OBJECT
    Q_PROPERTY(qreal cellSize READ cellSize CONSTANT)
    Q_PROPERTY(qreal spacing READ spacing CONSTANT)
    EXPOSED(EntryList, widgets)
    EXPOSED(AppDrawer, drawer)
    PUBLISHED(QRect, highlight) // the cells that the dragged widget would cover; empty for none

public:
    GridEditor(PersonalizeViewModel &model, DataCentralManager &hub);

    static qreal cellSize() { return WidgetDropDelegate::cellSize; }
    static qreal spacing() { return WidgetDropDelegate::spacing; }

    // These go by the `id` of an entry of `widgets`.
    Q_INVOKABLE void deleteWidget(const QString &id);
    // For the keyboard: drops the widget at the nearest cell in that direction that takes it.
    Q_INVOKABLE void moveWidget(const QString &id, int columns, int rows);
    Q_INVOKABLE void startDrag(const QString &id);

    // A widget is dragged over the grid, from there or from one of the sections.
    Q_INVOKABLE void dropUpdated(const QString &token, QPointF place);
    Q_INVOKABLE void dropExited();
    Q_INVOKABLE void performDrop(const QString &token, QPointF place);
    Q_INVOKABLE bool drawerAccepts(const QString &token) const { return drops.validateDrawerDrop(token); }
    Q_INVOKABLE void dropOnDrawer(const QString &token) { drops.performDrawerDrop(token); }
    Q_INVOKABLE void endDrag();

private:
    void showWidgets();
    std::optional<PlacedWidget> placed(const QString &id) const;

    PersonalizeViewModel &model;
    WidgetDropDelegate drops;
};
