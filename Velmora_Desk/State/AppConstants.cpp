#include "State/AppConstants.h"

std::optional<UserModel> AppConstants::currentUser() const {
    const std::lock_guard lock(mutex);
    return user;
}

void AppConstants::setCurrentUser(std::optional<UserModel> newUser) {
    {
        const std::lock_guard lock(mutex);
        user = std::move(newUser);
    }
    Q_EMIT currentUserChanged();
}

std::optional<qint64> AppConstants::currentUserId() const {
    const std::lock_guard lock(mutex);
    return user ? user->id : std::nullopt;
}
