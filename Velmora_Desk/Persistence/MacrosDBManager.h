#pragma once

#include "Models/Applications.h"
#include "Models/Shortcuts.h"
#include "Persistence/DBCentralManager.h"

// The macros, one list for all users, and which of them each user has attached to which application. Macros survive a
// reset, their attachments don't.
class MacrosDBManager {
public:
    explicit MacrosDBManager(DBCentralManager &db);

    void createTables();
    bool dropUserAppMacrosTable();

    // The id that the macro is stored under: its own, or a new one when that is below 1.
    std::optional<qint64> insertMacro(const ShortcutData &macro);
    // Leaves its attachments alone.
    bool deleteMacro(qint64 id);
    Rows<ShortcutData> fetchAllMacros();

    // Attaches macros to an application of a user. One that fails does not stop the others.
    bool insertUserAppMacros(qint64 applicationId, qint64 userId, const QList<ShortcutType> &macros);
    bool deleteUserAppMacro(qint64 applicationId, qint64 userId, qint64 keyCode, const QString &type);
    // With the macros that are attached to nothing else.
    bool deleteUserAppMacros(qint64 applicationId, qint64 userId);
    Rows<ShortcutType> fetchAppMacros(qint64 applicationId, qint64 userId);
    Rows<UserAppMacroModel> fetchAllUserAppMacros();

    // What is stored becomes what a device sent, but for a row that is refused, as one whose id is taken. When the file
    // fails, the old rows stay.
    bool replaceAllMacros(const QList<ShortcutData> &macros);
    bool replaceAllUserAppMacros(const QList<UserAppMacroModel> &attachments);

private:
    Outcome attach(qint64 keyCode, const QString &type, qint64 applicationId, qint64 userId);

    DBCentralManager &db;
};
