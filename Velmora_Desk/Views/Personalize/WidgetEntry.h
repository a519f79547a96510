#pragma once

#include "ViewModels/Personalize/WidgetFactory.h"
#include "ViewModels/Personalize/WidgetGrid.h"

// A widget as QML gets it: its `view`, and what it is and how large.
inline QVariantMap widgetEntry(const WidgetModel &widget, const QVariantMap &more = {}) {
    QVariantMap entry = widget.view.toMap();
    entry.insert({{"id", widget.id.toString()},
                  {"token", dragToken(widget)},
                  {"title", titleOf(widget)},
                  {"size", sizeText(widget.size)},
                  {"rows", rowsOf(widget.size)},
                  {"columns", columnsOf(widget.size)}});
    entry.insert(more);
    return entry;
}
