/*
 * Describes four tables of device settings as data and hands each description to SettingsTable,
 * the base that the four managers share. A layout ties column names to fields of a record. Two
 * managers add SQL of their own: setPrimaryClick writes both mouse buttons at once, fetchSettings
 * uses it to repair a row that has neither, and the touch blocker's upsert writes a whole row.
 */
#include "Persistence/DeviceSettingsDBManager.h"

namespace {

// The columns are flat while the record is nested, and names can differ on the two sides:
// "thirtySeconds" belongs to displayOffSettings.thirtySec. Go by the FIELD, not by the column's
// name.
const SettingsLayout<DeviceSettingsData> deviceSettingsLayout{
    .table = "DeviceSettings",
    .columns = {{"displayAutoOff", 1, 1, FIELD(displayAutoOff)},
                {"thirtySeconds", 0, 0, FIELD(displayOffSettings.thirtySec)},
                {"oneMinute", 1, 1, FIELD(displayOffSettings.oneMin)},
                {"twoMinutes", 0, 0, FIELD(displayOffSettings.twoMin)},
                {"fiveMinutes", 0, 0, FIELD(displayOffSettings.fiveMin)},
                {"reduceMotion", 0, 0, FIELD(reduceMotion)},
                {"hapticEnable", 1, 1, FIELD(hapticSettings.hapticEnable)},
                {"keyboardTyping", 1, 1, FIELD(hapticSettings.hapticDetails.keyboardTypeing)},
                {"dialScrolling", 1, 1, FIELD(hapticSettings.hapticDetails.dailScrolls)},
                {"mouseClicks", 1, 1, FIELD(hapticSettings.hapticDetails.mouseClicks)},
                {"gyroscopeTrigger", 1, 1, FIELD(hapticSettings.hapticDetails.gyroscopeTrigger)},
                {"colorFilter", 0, 0, FIELD(colorSettings.colorFilter)},
                {"grayScale", 0, 0, FIELD(colorSettings.colorFilterTypes.grayScale)},
                {"deuteranopia", 0, 0, FIELD(colorSettings.colorFilterTypes.deuteranopia)},
                {"tritanopia", 0, 0, FIELD(colorSettings.colorFilterTypes.tritanopia)},
                {"protanopia", 0, 0, FIELD(colorSettings.colorFilterTypes.protanopia)}},
    .lines = {.dropped = nullptr,
              .notDropped = nullptr,
              .initialized = "✅ DeviceSettings initialized with custom defaults for UserID: {userId}",
              .notFound = "⚠️ No DeviceSettings found for UserID: {userId}"},
    .hasUsername = true};

const SettingsLayout<DPIData> dpiLayout{
    .table = "DpiSettings",
    .columns = {{"dpiSettings", 0, 0, FIELD(isDpiSettingsEnable)}, {"dpiValue", 2400, 2400, FIELD(dpiValue)}},
    .lines = {.notLookedUp = "❌ Error preparing DpiSettings exists query: {error}",
              .initializeNotPrepared = "❌ Error preparing DpiSettings insert statement: {error}",
              .updated = "✅ Updated DpiSettings {column} to {value} for UserID: {userId}",
              .notUpdated = "❌ Error updating DpiSettings {column}: {error}",
              .updateNotPrepared = "❌ Error preparing DpiSettings {column} update statement: {error}",
              .notFound = "❌ No DpiSettings found for UserID: {userId}",
              .notRead = "❌ Error preparing DpiSettings select statement: {error}",
              .emptied = "✅ All records deleted from DpiSettings",
              .notEmptied = "❌ Failed to delete all: {error}"},
    .hasUsername = true};

// The function given for leftClick derives it from rightClick and ignores the record's own
// leftClick. A record with both true gives left false, one with both false gives left true, so the
// two columns come out opposite.
const SettingsLayout<MouseClickData> mouseClickLayout{
    .table = "MouseClick",
    .columns = {{"leftClick", 1, 1, FIELD(primaryMouseClick.leftClick),
                 [](const auto &record) { return !record.primaryMouseClick.rightClick; }},
                {"rightClick", 0, 0, FIELD(primaryMouseClick.rightClick)}},
    .lines = {.found = "ℹ️ Loaded leftClick = {leftClick}, rightClick = {rightClick}"},
    .hasUsername = true};

const SettingsLayout<TouchBlockerData> touchBlockerLayout{
    .table = "TouchBlocker",
    .columns = {{"isEnabled", 1, 1, FIELD(isEnabled)}},
    .lines = {.found = "ℹ️ Loaded TouchBlocker isEnabled = {isEnabled}"},
    .hasUsername = true};

} // namespace

DeviceSettingsDBManager::DeviceSettingsDBManager(DBCentralManager &db) : SettingsTable(db, deviceSettingsLayout) {}

DpiDBManager::DpiDBManager(DBCentralManager &db) : SettingsTable(db, dpiLayout) {}

MouseClickDBManager::MouseClickDBManager(DBCentralManager &db) : SettingsTable(db, mouseClickLayout) {}

Outcome MouseClickDBManager::setPrimaryClick(qint64 userId, const QString &name, bool value) {
    // Without this check any other name would count as "rightClick" in the comparison below and
    // change the wrong button.
    if (name != "leftClick" && name != "rightClick") {
        logLine("❌ Invalid toggle name: ", name);
        return {Outcome::NotPrepared, "no such column: " + name.toUtf8()};
    }
    // Switching one button off makes the other primary. "leftClick" with true and "rightClick"
    // with false both give true here; "leftClick" with false and "rightClick" with true give
    // false.
    const bool isLeft = (name == "leftClick") == value;
    // One statement sets both columns, so no reader finds a row in which only one of them has
    // changed.
    const Outcome outcome =
        db.run("UPDATE MouseClick SET leftClick = ?, rightClick = ? WHERE userId = ?;", isLeft, !isLeft, userId);
    outcome.log(phrase("✅ Updated MouseClick ", name, " = ", value, " for UserID: ", userId),
                phrase("❌ Failed updating ", name, ": "), phrase("❌ Error preparing update for ", name, ": "));
    return outcome;
}

Found<Settings> MouseClickDBManager::fetchSettings(qint64 userId) {
    Found<Settings> settings;
    // Reading and repairing belong together: if the device stored the right button between the
    // two, the repair would put the left one back over it.
    db.transaction([&] { // so that it can't undo what the device stores meanwhile
        settings = SettingsTable::fetchSettings(userId);
        // A user without a row, or a read that failed, skips the repair and is returned as it is.
        if (settings && !settings->value("leftClick") && !settings->value("rightClick")) {
            setPrimaryClick(userId, "leftClick", true);
            // The settings were read before the update, so the copy for the caller has to be
            // changed as well. It says left even if the update failed; the row then still has
            // neither button, and the next fetch tries again.
            settings->insert("leftClick", true);
        }
        return true;
    });
    return settings;
}

TouchBlockerDBManager::TouchBlockerDBManager(DBCentralManager &db) : SettingsTable(db, touchBlockerLayout) {}

// REPLACE writes the row anew instead of changing one column, so a username that was stored there
// becomes empty.
bool TouchBlockerDBManager::upsert(qint64 userId, bool isEnabled) {
    return db
        .run("INSERT OR REPLACE INTO TouchBlocker (userId, username, isEnabled) VALUES (?, '', ?);", userId, isEnabled)
        .log(phrase("✅ Inserted/Updated TouchBlocker for UserID: ", userId),
             "❌ Insert/Update failed: ", "❌ Prepare failed: ");
}
