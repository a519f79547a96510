/*
 * Holds what the profile screen shows and what can be asked of it. Deletion takes two calls:
 * `requestDelete` notes the profile and opens the dialog, and `confirmDelete` acts on the one
 * noted.
 */
#pragma once

#include "State/EntryList.h"
#include "State/Exposed.h"
#include "State/Toast.h"
#include "ViewModels/Profiles/UserProfiles.h"
#include "Views/Onboarding/HelloScreenAnimation.h"

// The profiles side by side: to switch between, to rename and delete, and to add one.
class UserProfileView : public Screen {
    Q_OBJECT
    PUBLISHED(bool, canAddProfile, false)
    PUBLISHED(bool, showLimitDialog, false)
    PUBLISHED(bool, showDeleteDialog, false)
    PUBLISHED(bool, showHelloScreen, false)
    EXPOSED(Toast, toast)
    // Of each its `id`, `name` and `isCurrent`.
    EXPOSED(EntryList, tiles)
    EXPOSED(HelloScreenAnimation, hello)
    EXPOSED(SideMenuViewModel &, menu)

public:
    UserProfileView(const ScreenServices &services, UserProfiles &profiles);

    void load() override;
    // `load` only reads the table; this goes through `profiles` each time the view comes up.
    void appear() override { reloadUsersAndSync(); }
    void disappear() override;

    Q_INVOKABLE void handleProfileTap(qint64 id);
    Q_INVOKABLE void editProfile(qint64 id);
    // The person has clicked "New".
    Q_INVOKABLE void resetAndNavigateTo();
    Q_INVOKABLE void closeLimitDialog() { showLimitDialog = false; }

    Q_INVOKABLE void requestDelete(qint64 id);
    Q_INVOKABLE void confirmDelete();
    Q_INVOKABLE void closeDeleteDialog() { showDeleteDialog = false; }

private:
    void reloadUsersAndSync();
    void showUsers(const QList<UserModel> &list);
    std::optional<UserModel> listed(qint64 id) const;
    void greet();

    const ScreenServices &services;
    UserProfiles &profiles;
    // The list shown last. The limit and the lookup by id go by it, not by the tables.
    QList<UserModel> users;
    qint64 userToDelete = 0;
    // While `profileSetup` is active, a new profile is already on its way.
    Timer profileSetup, outlinesReturn;
};
