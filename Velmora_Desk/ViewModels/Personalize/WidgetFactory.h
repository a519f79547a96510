#pragma once

#include "Models/RapidTasks.h"
#include "Models/Widgets.h"

// Makes the built-in widgets and those of rapid tasks. A widget's `view` is a map: `face` names the QML file that draws
// it, and the rest is what that file shows.

// The built-in widget of this name; none when there is no such widget. Its size may differ from the one in the name.
std::optional<WidgetModel> makeWidgetModel(const QString &name, WidgetSize size);

// The widget of a rapid task; none for a size in which there are no such widgets.
std::optional<WidgetModel> makeRapidWidgetModel(const CategoryCreateModel &task, WidgetSize size);

// The built-in widgets that are on offer, in their order.
QList<WidgetModel> makeWidgetCatalogue();

// What a person calls the widget.
QString titleOf(const WidgetModel &widget);
