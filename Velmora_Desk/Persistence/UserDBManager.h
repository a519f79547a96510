#pragma once

#include "Models/Users.h"
#include "Persistence/DBCentralManager.h"

// The profiles. Two names are the same profile name when they are equal without surrounding white space and without
// regard to case; an empty name is nobody's.
class UserDBManager {
public:
    explicit UserDBManager(DBCentralManager &db);

    void createTable();
    bool dropTable();

    // The new row's id; none when the name is taken or the row can't be written. A user with an id keeps it.
    std::optional<qint64> insertUser(const UserModel &user);
    // False also when the name is taken, and when there is no such user.
    bool updateUser(const UserModel &user);
    // Makes this user the only default one. False, and no change, when there is no such user.
    bool makeDefault(qint64 id);
    // Stores these users, each under its id, in place of all that there are. One whose name or id is taken is
    // left out. What belongs to somebody who is not among them any more goes, too.
    bool replaceAll(const QList<UserModel> &users);

    Found<bool> isNameTaken(const QString &name, std::optional<qint64> exceptId);
    Rows<UserModel> getAllUsers();
    Found<UserModel> getUserById(qint64 id);

    // All that belongs to the user goes, too.
    bool deleteUser(qint64 id);

private:
    bool deleteBelongings(qint64 id);

    DBCentralManager &db;
};
