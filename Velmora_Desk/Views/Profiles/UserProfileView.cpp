/*
 * Shows the stored profiles as tiles and lets the person switch, edit, add and delete them. After
 * a switch or a deletion the list is read anew, and `showUsers` brings `users`, the tiles and
 * `canAddProfile` into line together. Editing and adding push the same screen; `editUser` tells
 * them apart, being empty for a new profile.
 */
#include "Views/Profiles/UserProfileView.h"

#include "Base/Log.h"

namespace {

constexpr qsizetype mostProfiles = 3;
constexpr auto greetingTime = 2000ms, timeWithoutOutlines = 3000ms;

} // namespace

UserProfileView::UserProfileView(const ScreenServices &services, UserProfiles &profiles)
    : toast(services.clock, services.main), hello(services.clock, services.main), menu(services.sideMenu),
      services(services), profiles(profiles) {}

void UserProfileView::load() {
    if (const Rows<UserModel> stored = services.tables.users.getAllUsers(); !stored.failed())
        showUsers(stored);
}

void UserProfileView::disappear() {
    // Otherwise the greeting's timer would still push the next screen after the person has left
    // this one.
    profileSetup.cancel();
    showHelloScreen = false;
}

void UserProfileView::handleProfileTap(qint64 id) {
    const std::optional<UserModel> user = listed(id);
    if (!user)
        return;
    if (user->isDefaultUser)
        toast.showAnew(user->name + " is already set as the Current Profile.");
    else if (profiles.makeCurrentProfile(id))
        reloadUsersAndSync();
}

void UserProfileView::editProfile(qint64 id) {
    services.constants.editUser = listed(id);
    services.navigation.push(ScreenType::onBoardIndicator);
}

void UserProfileView::resetAndNavigateTo() {
    // A further click while the greeting runs must not start it again.
    if (profileSetup.isActive())
        return;
    logLine("#####------resetAndNavigateTo");
    // With three profiles listed the dialog opens; with two, one more may be added.
    showLimitDialog = users.size() >= mostProfiles;
    if (showLimitDialog)
        return;
    services.constants.editUser.reset();
    greet();
    profileSetup = services.clock.after(greetingTime, services.main,
                                        [this] { services.navigation.push(ScreenType::onBoardIndicator); });
}

void UserProfileView::requestDelete(qint64 id) {
    userToDelete = id;
    showDeleteDialog = true;
}

void UserProfileView::confirmDelete() {
    // After a failure the dialog stays open for another try. When the last profile went, the list
    // is emptied without another read.
    switch (profiles.deleteProfile(userToDelete)) {
    case UserProfiles::Deletion::failed:
        return;
    case UserProfiles::Deletion::done:
        reloadUsersAndSync();
        break;
    case UserProfiles::Deletion::wasLast:
        showUsers({});
        greet();
        break;
    }
    closeDeleteDialog();
}

void UserProfileView::reloadUsersAndSync() {
    const Rows<UserModel> stored = profiles.reloadUsersAndSync();
    if (stored.failed())
        return toast.showAnew("Your profiles could not be read. Please try again.");
    showUsers(stored);
    if (users.isEmpty())
        greet();
}

void UserProfileView::showUsers(const QList<UserModel> &list) {
    users = list;
    canAddProfile = users.size() < mostProfiles;
    tiles.set(users, [](const UserModel &user) {
        return QVariantMap{{"id", user.id.value_or(0)}, {"name", user.name}, {"isCurrent", user.isDefaultUser}};
    });
}

std::optional<UserModel> UserProfileView::listed(qint64 id) const {
    const auto user = std::ranges::find(users, id, &UserModel::id);
    return user == users.end() ? std::nullopt : std::optional(*user);
}

void UserProfileView::greet() {
    showHelloScreen = true;
    hello.appear();
    menu.hideOutlines = true;
    // `disappear` leaves this timer running: a new profile's screen is pushed after 2 seconds, and
    // the outlines return a second later.
    outlinesReturn = services.clock.after(timeWithoutOutlines, services.main, [this] { menu.hideOutlines = false; });
}
