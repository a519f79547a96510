#pragma once

#include "Models/Users.h"

#include <QObject>

#include <mutex>

// What the whole program knows about the moment: who uses it and what the screens are up to. Written on the main
// thread, which also gets the signals; `currentUser` may be read from any thread.
class AppConstants : public QObject {
    Q_OBJECT

public:
    std::optional<UserModel> currentUser() const;
    void setCurrentUser(std::optional<UserModel> user);

    // The id that keys all of the user's settings; none without a user who is stored.
    std::optional<qint64> currentUserId() const;

Q_SIGNALS:
    void currentUserChanged();

private:
    mutable std::mutex mutex;
    std::optional<UserModel> user;
};
