#include "Views/Applications/Grid/ShortcutGrid.h"

#include "ViewModels/Applications/ApplicationViewModel.h"

#include <QLineF>

namespace {

constexpr qsizetype mostShortcuts = 9;

QString gridKey(const ShortcutData &item) { return QString::number(item.id) + u'_' + item.type; }

std::optional<ShortcutData> withKey(const QString &key, const QList<ShortcutData> &items) {
    const auto item = std::ranges::find(items, key, gridKey);
    return item == items.end() ? std::nullopt : std::optional(*item);
}

} // namespace

ShortcutGrid::ShortcutGrid(ApplicationViewModel &model) : model(model) {
    connect(&model, &ApplicationViewModel::changed, this,
            [this] { shown.set(this->model.selectedShortcuts(), std::bind_front(&ShortcutGrid::describe, this)); });
}

QVariantMap ShortcutGrid::describe(const ShortcutData &item) const {
    return {{"key", gridKey(item)},
            {"id", item.id},
            {"name", item.name},
            {"iconName", item.type == "macros" ? "tools_action" : item.iconName},
            {"isAlreadySelected", model.isShortcutSelected(item)}};
}

bool ShortcutGrid::holds(const QString &key) const { return withKey(key, model.selectedShortcuts()).has_value(); }

bool ShortcutGrid::performDrop(const QString &key, QPointF point, const QVariantList &centres) {
    const auto nearest = std::ranges::min_element(
        centres, {}, [point](const QVariant &centre) { return QLineF(point, centre.toPointF()).length(); });
    return place(key, int(nearest - centres.begin()));
}

bool ShortcutGrid::place(const QString &key, int index) {
    QList<ShortcutData> items = model.selectedShortcuts();
    const auto item = withKey(key, items + model.shortcutsData() + model.appMacros());
    if (!item)
        return false;
    if (!items.removeOne(*item) && items.size() >= mostShortcuts) {
        model.toast.show("You can only add up to 9 shortcuts.");
        return false;
    }
    items.insert(std::clamp<qsizetype>(index, 0, items.size()), *item);
    return model.setSelectedShortcuts(items);
}

void ShortcutGrid::deleteShortcut(const QString &key) {
    QList<ShortcutData> items = model.selectedShortcuts();
    if (const auto item = withKey(key, items))
        items.removeOne(*item);
    model.setSelectedShortcuts(items);
}
