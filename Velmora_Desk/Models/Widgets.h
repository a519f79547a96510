#pragma once

#include "Models/Record.h"

#include <QImage>
#include <QVariant>

// The footprint of a widget on the device's home grid, in rows × columns.
enum class WidgetSize { small_1x1, semiMedium_1x2, medium_2x2, large_2x4 };

inline constexpr WidgetSize widgetSizes[] = {WidgetSize::small_1x1, WidgetSize::semiMedium_1x2, WidgetSize::medium_2x2,
                                             WidgetSize::large_2x4};

// A widget on the home grid or on offer for it. Copies of one widget are equal whatever application or task they were
// given since; two widgets that were made apart never are.
struct WidgetModel {
    QUuid id = QUuid::createUuid();
    qint64 widgetId = 0; // of its application or rapid task
    QString widgetType;  // "widget", "appWidget" or "rapidWidget"
    QVariant view;       // what the screens draw it with
    WidgetSize size = WidgetSize::small_1x1;
    QString name;
    std::optional<qint64> categoryId; // of its rapid task

    friend bool operator==(const WidgetModel &a, const WidgetModel &b) {
        return a.id == b.id && a.name == b.name && a.size == b.size && a.categoryId == b.categoryId;
    }
    friend size_t qHash(const WidgetModel &widget, size_t seed = 0) { return qHash(widget.id, seed); }
};

// A picture to choose for the home screen.
struct WallpaperModel {
    bool isDefault = false; // built in, not the user's own
    QString imageLable;
    QString imageName;
    QImage nsWallpaper; // of the user's own; null for a built-in one
    RECORD(WallpaperModel, isDefault, imageLable, imageName)

    friend bool operator==(const WallpaperModel &, const WallpaperModel &) = default;
};

// A widget that stands for a shortcut, and its state.
struct WidgetShortcutData {
    qint64 id = 0;
    QString name;
    QString type;
    bool isEnabled = false;
    QString unSelectedIconName;
    QString selectedIconName;
    QString clickType;
    QString windows;
    QString mac;
    RECORD(WidgetShortcutData, id, name, type, isEnabled, unSelectedIconName, selectedIconName, clickType, windows, mac)
};

// "WidgetShortcutsData": the state of such widgets, for the device.
struct WidgetShortcutsData {
    QString method;
    QString dataType;
    QList<WidgetShortcutData> widgetShortcuts;
    RECORD(WidgetShortcutsData, method, dataType, widgetShortcuts)
};

// The message that shows on the audio widget whether the computer's sound is muted.
inline WidgetShortcutsData audioWidgetState(bool isMuted) {
    return {.method = "create",
            .dataType = "WidgetShortcutsData",
            .widgetShortcuts = {{.id = 1,
                                 .name = "Audio1x1Widget",
                                 .type = "widget",
                                 .isEnabled = isMuted,
                                 .unSelectedIconName = "audio_img",
                                 .selectedIconName = "audio_selected",
                                 .clickType = "change",
                                 .windows = "VOLUMEMUTE",
                                 .mac = "Option+Cmd+V"}}};
}
