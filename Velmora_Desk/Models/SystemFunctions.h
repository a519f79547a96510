#pragma once

#include <QString>

// Something that a rapid task can ask of the computer itself.
struct SystemFunction {
    QStringView name;    // also its form in an action for a Mac
    QStringView windows; // its form for Windows: a key shortcut, or the name again
};

inline constexpr SystemFunction systemFunctions[] = {
    {u"NIGHT_MODE_ON_FUNCTION", u"NIGHT_MODE_ON_FUNCTION"},
    {u"NIGHT_MODE_OFF_FUNCTION", u"NIGHT_MODE_OFF_FUNCTION"},
    {u"WIFI_ON_FUNCTION", u"WIFI_ON_FUNCTION"},
    {u"WIFI_OFF_FUNCTION", u"WIFI_OFF_FUNCTION"},
    {u"SCREENSHOT_FUNCTION", u"WIN+PRTSCN"},
    {u"MUTE_FUNCTION", u"VOLUMEMUTE"},
    {u"UNMUTE_FUNCTION", u"VOLUMEUNMUTE"},
    {u"PLAY_FUNCTION", u"PLAYPAUSE"},
    {u"PAUSE_FUNCTION", u"PLAYPAUSE"},
    {u"INCREASE_BRIGHTNESS_FUNCTION", u"INCREASE_BRIGHTNESS_FUNCTION"},
    {u"DECREASE_BRIGHTNESS_FUNCTION", u"DECREASE_BRIGHTNESS_FUNCTION"},
    {u"INCREASE_VOLUME_FUNCTION", u"VOLUMEUP"},
    {u"DECREASE_VOLUME_FUNCTION", u"VOLUMEDOWN"},
    {u"LAP_LOCK_FUNCTION", u"WIN+L"},
    {u"LAP_SLEEP_FUNCTION", u"LAP_SLEEP_FUNCTION"},
    {u"LAP_SHUTDOWN_FUNCTION", u"LAP_SHUTDOWN_FUNCTION"},
    {u"DELETE_FUNCTION", u"DEL"},
    {u"CUT_FUNCTION", u"CTRL+X"},
    {u"COPY_FUNCTION", u"CTRL+C"},
    {u"PASTE_FUNCTION", u"CTRL+V"},
    {u"SAVE_FUNCTION", u"CTRL+S"},
    {u"SAVE_AS_FUNCTION", u"F12"},
    {u"SELECT_ALL_FUNCTION", u"CTRL+A"},
    {u"PRINT_FUNCTION", u"CTRL+P"},
    {u"NEW_BROWSER_TAB_FUNCTION", u"CTRL+T"},
    {u"CLOSE_BROWSER_TAB_FUNCTION", u"CTRL+W"},
    {u"REFRESH_FUNCTION", u"F5"},
    {u"CLOSE_ALL_APPS_FUNCTION", u"FORCECLOSE"},
    {u"MINIMIZE_ALL_WINDOW_FUNCTION", u"WIN+M"},
    {u"SHOW_DESKTOP_FUNCTION", u"WIN+D"},
    {u"TASK_MANAGER_FUNCTION", u"CTRL+SHIFT+ESC"},
    {u"WINDOW_SNAP_LEFT_FUNCTION", u"WIN+LEFT"},
    {u"WINDOW_SNAP_RIGHT_FUNCTION", u"WIN+RIGHT"},
    {u"WINDOW_SNAP_TOP_FUNCTION", u"WIN+UP"},
    {u"WINDOW_SNAP_BOTTOM_FUNCTION", u"WIN+DOWN"},
};

// The function of exactly this name; null when there is none.
const SystemFunction *systemFunctionNamed(QStringView name);

// The function that a Windows form stands for, whatever its case, spaces and underscores; null when there is none.
const SystemFunction *systemFunctionOnWindows(const QString &form);
