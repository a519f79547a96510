/*
 * Keeps the user and the device in use, and emits its signals only after the lock is released,
 * because a slot that reads the user takes the same lock again.
 */
#include "State/AppConstants.h"

std::optional<UserModel> AppConstants::currentUser() const {
    const std::lock_guard lock(mutex);
    return user;
}

void AppConstants::setCurrentUser(std::optional<UserModel> newUser) {
    const std::optional<qint64> before = currentUserId();
    {
        const std::lock_guard lock(mutex);
        user = std::move(newUser);
    }
    Q_EMIT currentUserChanged();
    if (currentUserId() != before)
        Q_EMIT currentProfileChanged();
}

std::optional<qint64> AppConstants::currentUserId() const {
    const std::lock_guard lock(mutex);
    return user ? user->id : std::nullopt;
}

void AppConstants::setDevice(const QString &identity) {
    // For the first device value_or gives `identity` itself, so nobody is forgotten; "A" followed
    // by "B" differs and forgets the owner.
    if (std::exchange(device, identity).value_or(identity) != identity)
        forgetOwner();
}

void AppConstants::renameDevice(const QString &before, const QString &now) {
    if (device == before)
        device = now;
}

void AppConstants::forgetOwner() {
    setCurrentUser(std::nullopt);
    editUser.reset();
    Q_EMIT ownerChanged();
}
