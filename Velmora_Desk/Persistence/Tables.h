#pragma once

#include "Persistence/ApplicationDBManager.h"
#include "Persistence/AppShortcutDBManager.h"
#include "Persistence/BrightnessDBManager.h"
#include "Persistence/CalendarReminderDBManager.h"
#include "Persistence/CalendarTaskDBManager.h"
#include "Persistence/CategoryActionDBManager.h"
#include "Persistence/DeviceSessionDBManager.h"
#include "Persistence/DeviceSettingsDBManager.h"
#include "Persistence/DeviceVersionDBManager.h"
#include "Persistence/ErasureDBManager.h"
#include "Persistence/KeyboardDBManager.h"
#include "Persistence/MacrosDBManager.h"
#include "Persistence/MicDBManager.h"
#include "Persistence/MultiSwitchDBManager.h"
#include "Persistence/NavigationsDBManager.h"
#include "Persistence/OtherApplicationDBManager.h"
#include "Persistence/PersonalizeDBManager.h"
#include "Persistence/RapidTaskDBManager.h"
#include "Persistence/ScreenTimeDBManager.h"
#include "Persistence/ShortcutEnableDBManager.h"
#include "Persistence/SystemAppDBManager.h"
#include "Persistence/UnsentDBManager.h"
#include "Persistence/UserDBManager.h"
#include "Persistence/VolumeDBManager.h"

// Every table manager of the program. Making it makes the tables that the file lacks.
struct Tables {
    Tables(DBCentralManager &db, const Clock &clock);

    // Makes the tables that the file lacks, as a new one does.
    bool createMissing();

    // Empties all tables that belong to the users and their device, or none of them. The ids of other applications, the
    // macros, the switch for application shortcuts and the computers to switch to stay. If the same users are about to
    // come back, so do the screen time, the reminders, who has had rapid tasks, and which devices a flash may have
    // erased: no device has these.
    bool reset(bool sameUsersReturn = false);

    DBCentralManager &db;
    ApplicationDBManager applications;
    BrightnessDBManager brightness;
    DeviceSettingsDBManager deviceSettings;
    DpiDBManager dpi;
    KeyboardDBManager keyboard;
    MacrosDBManager macros;
    MicDBManager mic;
    MouseClickDBManager mouseClick;
    MultiSwitchDBManager multiSwitch;
    NavigationsDBManager navigations;
    PersonalizeDBManager personalize;
    RapidTaskDBManager rapidTasks;
    CategoryActionDBManager rapidActions;
    SystemAppDBManager systemApps;
    UserDBManager users;
    VolumeDBManager volume;
    CalendarTaskDBManager calendarTasks;
    DeviceSessionDBManager deviceSessions;
    CalendarReminderDBManager calendarReminders;
    ScreenTimeDBManager screenTime;
    DeviceVersionDBManager deviceVersions;
    TouchBlockerDBManager touchBlocker;
    ShortcutEnableDBManager shortcutEnable;
    OtherApplicationDBManager otherApplications;
    AppShortcutDBManager appShortcuts;
    UnsentDBManager unsent;
    ErasureDBManager erasures;

private:
    bool forEachOfTheUsers(const auto &visit);
};
