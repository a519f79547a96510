#pragma once

#include "State/EntryList.h"
#include "State/Exposed.h"
#include "State/Published.h"
#include "ViewModels/Personalize/WidgetGrid.h"

class DataCentralManager;
class PersonalizeViewModel;

// The drawer of applications, which opens sideways over its neighbours, here and on the device. It is the same
// wherever it is shown.
class AppDrawer : public QObject {
    Q_OBJECT
    EXPOSED(EntryList, items)
    PUBLISHED(int, column, -1)              // -1 while it is not on the grid
    PUBLISHED(bool, isExpandedLeft, false)  // it grows from its left edge: the handle on the right does that
    PUBLISHED(bool, isExpandedRight, false) // it grows from its right edge: the handle on the left does that
    PUBLISHED(bool, isDrawerHovered, false) // an application is held over it

public:
    AppDrawer(PersonalizeViewModel &model, DataCentralManager &hub) : model(model), hub(hub) {}

    // Call it after a change of the home screen. An open drawer that was moved or deleted closes.
    void update();
    // Whether it is open over this widget.
    bool hides(const PlacedWidget &placed) const;

    Q_INVOKABLE void appear() { expand(false, false); }
    Q_INVOKABLE void toggleLeftExpansion() { expand(!isExpandedLeft, !isExpandedLeft && column == 1); }
    Q_INVOKABLE void toggleRightExpansion() { expand(!isExpandedRight && column == 1, !isExpandedRight); }
    Q_INVOKABLE void removeItem(qint64 appId);

Q_SIGNALS:
    void expansionChanged();

private:
    bool isDrawerExpanded() const { return isExpandedLeft || isExpandedRight; }
    void expand(bool left, bool right);

    PersonalizeViewModel &model;
    DataCentralManager &hub;
    GridPosition drawerGridPosition;
};
