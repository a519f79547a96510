/*
 * Makes widget models from a fixed table of built-in widgets and from rapid tasks. Both kinds
 * carry a map that tells the drawing side which face to load and what to show in it. The table
 * holds whatever can be made by name, while the catalogue is a shorter, ordered choice from it, so
 * a widget can be known without being on offer.
 */
#include "ViewModels/Personalize/WidgetFactory.h"

#include "ViewModels/Personalize/WidgetGrid.h"

namespace {

struct BuiltInWidget {
    // Compared letter by letter. "Calender1x1Widget" and "Calendar2x2Widget" are two different
    // entries, and correcting the spelling of one would make stored layouts lose it.
    const char *name; // as stored layouts and the device spell it
    const char *title;
    const char *face;
    // Faces that need no icon leave this out; the map then still has the key, with an empty text.
    const char *picture = "";
};

// The drawer's row has to keep the same name as drawerName, because isDrawer goes by nothing else.
constexpr BuiltInWidget builtInWidgets[] = {
    {"Microphone1x1Widget", "Microphone", "IconWidget", "mic_mute"},
    {"Audio1x1Widget", "Audio", "IconWidget", "audio_mute"},
    {"Camera1x1Widget", "Camera", "IconWidget", "camera_lip"},
    {"Bluetooth1x1Widget", "Bluetooth", "IconWidget", "bluetooth"},
    {"Calculator1x1Widget", "Calculator", "IconWidget", "calculator"},
    {"PlayPauseKey1x1Widget", "Play or Pause", "IconWidget", "playpause_icon"},
    {"Snapshot1x1Widget", "Screenshot", "IconWidget", "screenshot"},
    {"Gallery1x1Widget", "Gallery", "IconWidget", "gallery_widget"},
    {"Download1x1Widget", "Downloads", "IconWidget", "folder_download"},
    {"GDrive1x1Widget", "Drive", "IconWidget", "drive"},
    {"Gmail1x1Widget", "Mail", "IconWidget", "mail"},
    {"Music1x1Widget", "Music", "IconWidget", "music"},
    {"Settings1x1Widget", "System Settings", "IconWidget", "settings_wid"},
    {"DesktopLock1x1Widget", "Lock", "IconWidget", "unlock"},
    {"EscKey1x1Widget", "Esc", "LargeIconWidget", "escIcon"},
    {"VoiceTyping1x1Widget", "Voice Typing", "LargeIconWidget", "voicetyping_widget"},
    {"GameKey1x1Widget", "Game", "LargeIconWidget", "game_icon"},
    {"EnterKey1x1Widget", "Enter", "KeyWidget", "enterIcon"},
    {"SelectAllKey1x1Widget", "Select All", "KeyWidget", "select_icon"},
    {"NumberPad1x1Widget", "NumPad", "KeyWidget", "numpad_icon"},
    {"DeleteKey1x1Widget", "Delete", "KeyWidget", "delete_icon_widget"},
    {"Calender1x1Widget", "Date", "DateDayOnexOneWidgets"},
    {"Tally1x1Widget", "Tally", "TallyOnexOneWidget"},
    {"StopWatch2x2Widget", "Stopwatch", "ClipboardSmallWidget"},
    {"ClipBoard2x2Widget", "Clipboard", "ClipboardSmallWidget"},
    {"Calendar2x2Widget", "Calendar", "DateDayTwoxTwoWidget"},
    {"MusicPlayer2x2Widget", "Music Player", "MusicPlayingTwoxTwoWidget"},
    {"MusicPlayer2x4Widget", "Wide Music Player", "MusicPlayerTwoxFourWidget"},
    {"SystemMonitor2x2Widget", "System Monitor", "SystemMonitorSmallWidget"},
    {"AppDrawer2x2Widget", "App Drawer", "DrawerTwoxTwoWidget"},
};

// The order here is the order on offer. Each name must also be in builtInWidgets, since
// makeWidgetCatalogue takes the model without checking for none. Microphone1x1Widget, for one, is
// in the table but not here: it can be made by name but isn't offered.
constexpr const char *catalogue[] = {
    "Calender1x1Widget",     "Audio1x1Widget",         "Gmail1x1Widget",        "Calculator1x1Widget",
    "DesktopLock1x1Widget",  "Snapshot1x1Widget",      "Gallery1x1Widget",      "Download1x1Widget",
    "GDrive1x1Widget",       "Settings1x1Widget",      "EnterKey1x1Widget",     "EscKey1x1Widget",
    "SelectAllKey1x1Widget", "DeleteKey1x1Widget",     "PlayPauseKey1x1Widget", "NumberPad1x1Widget",
    "VoiceTyping1x1Widget",  "GameKey1x1Widget",       "MusicPlayer2x2Widget",  "ClipBoard2x2Widget",
    "Calendar2x2Widget",     "SystemMonitor2x2Widget", "AppDrawer2x2Widget",
};

} // namespace

// The size is taken as given and not compared with the name. Neither `id` nor `widgetId` is set
// here; withLastingId can supply the former.
std::optional<WidgetModel> makeWidgetModel(const QString &name, WidgetSize size) {
    for (const BuiltInWidget &widget : builtInWidgets)
        if (name == widget.name)
            return WidgetModel{
                .widgetType = WidgetType::builtIn,
                .view = QVariantMap{{"face", widget.face}, {"picture", widget.picture}, {"title", widget.title}},
                .size = size,
                .name = name};
    return std::nullopt;
}

std::optional<WidgetModel> makeRapidWidgetModel(const CategoryCreateModel &task, WidgetSize size) {
    // These are the two sizes for which there is a face, a square and a wide one. Another size
    // needs a face of its own before it is let through.
    if (size != WidgetSize::medium_2x2 && size != WidgetSize::semiMedium_1x2)
        return std::nullopt;
    // The task's id becomes the widget's, so task 7 has the token "rapidWidget:7" in both sizes
    // and is recognised as the same widget.
    return WidgetModel{
        .widgetId = task.id,
        .widgetType = WidgetType::rapidTask,
        .view = QVariantMap{{"face", size == WidgetSize::medium_2x2 ? "RapidSquareWidget" : "RapidWideWidget"},
                            {"title", task.rapidTask}},
        .size = size,
        .name = task.rapidTask,
        .categoryId = task.categoryId};
}

QList<WidgetModel> makeWidgetCatalogue() {
    QList<WidgetModel> widgets;
    // The size is read from the name, and just 2x2 is told apart: a name with "2x4" added to the
    // catalogue would come out as 1x1.
    for (const QString name : catalogue)
        widgets += *makeWidgetModel(name, name.contains("2x2") ? WidgetSize::medium_2x2 : WidgetSize::small_1x1);
    return widgets;
}

// The name stands in when the map has no title, and also when `view` holds no map at all, since
// that reads as an empty one.
QString titleOf(const WidgetModel &widget) { return widget.view.toMap().value("title", widget.name).toString(); }
