/*
 * Takes a profile name and saves it, either by renaming the profile being edited or by creating
 * data for a new one. Both ways end in `endSaving`, which reports a failure or moves on to the
 * main screen. `showLoading` is set from submission until then and keeps a second submission out.
 * A disconnect recovery that has taken over suppresses the move.
 */
#include "Views/Onboarding/NameEnterScreen.h"

#include "Base/Log.h"
#include "Models/DeviceState.h"
#include "ViewModels/Profiles/UserProfiles.h"

#include <QPointer>
#include <QTextBoundaryFinder>

namespace {

constexpr auto name = "#####-----NameEnterScreen----";
constexpr int longestName = 50; // in characters as people count them
constexpr auto editedNameDelay = 500ms, toastDuration = 1800ms;

// Cuts between graphemes, so an emoji made of several code units counts once and is never split.
// For "Anna" the boundaries are 1, 2, 3, 4 and then -1, which means the text ended early and is
// returned whole.
QString cutToLongestName(const QString &text) {
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    qsizetype end = 0;
    for (int count = 0; count < longestName && end >= 0; ++count)
        end = finder.toNextBoundary();
    return end < 0 ? text : text.left(end);
}

const char *firmwareUpdate(const Preferences &preferences) {
    if (preferences.value<bool>("isSocUpdating"))
        return "🔧 SOC update in progress";
    if (preferences.value<bool>("isMtSocUpdating"))
        return "🔧 Device firmware update in progress";
    return nullptr;
}

} // namespace

NameEnterScreen::NameEnterScreen(const ScreenServices &services, UserProfiles &profiles)
    : toast(services.clock, services.main), services(services), profiles(profiles),
      recovery("NameEnterScreen", services, [&services] { return firmwareUpdate(services.preferences); }) {
    const auto readCurrentUser = [this] { hasCurrentUser = this->services.constants.currentUser().has_value(); };
    connect(&services.constants, &AppConstants::currentUserChanged, this, readCurrentUser);
    // The signal tells only of later changes, so the present state is read once here.
    readCurrentUser();
}

void NameEnterScreen::appear() {
    recovery.activate();
    editedName = services.clock.after(editedNameDelay, services.main, [this] {
        // Fills in the old name only if the field is still empty, so that what was typed during
        // the delay stays.
        if (const auto &user = services.constants.editUser; user && profileName.value().isEmpty())
            profileName = user->name;
    });
}

void NameEnterScreen::disappear() { recovery.deactivate(); }

void NameEnterScreen::enterName(const QString &text) {
    profileName = cutToLongestName(text);
    toast.hide();
}

// Goes the same way as a typed name, so "GUEST" is refused too if it is taken.
void NameEnterScreen::skip() {
    profileName = "GUEST";
    submitName();
}

void NameEnterScreen::submitName() {
    const QString newName = profileName.value().trimmed();
    if (newName.isEmpty() || showLoading)
        return;
    const std::optional<UserModel> &edited = services.constants.editUser;
    // The edited profile's id goes along, so that it can be told apart from other profiles with
    // that name.
    if (services.tables.users.isNameTaken(newName, edited ? edited->id : std::nullopt) == true) {
        toast.showAnew(newName + " already exists. Please choose a different profile name.", toastDuration);
        return;
    }
    profileName = newName;
    showLoading = true;
    services.hub.send(IntroModel{.screen = "HomeScreen", .isNext = true});
    if (edited)
        endSaving(updateEditedProfile(newName));
    else
        services.syncDummyData(newName, [self = QPointer(this)](bool isStored) {
            // The answer may come after this screen has been destroyed.
            if (!self)
                return;
            const std::optional<qint64> id = self->services.constants.currentUserId();
            logLine("#####-----NameEnterScreen---currentUser after sync: ", id ? QByteArray::number(*id) : "nil");
            self->endSaving(isStored);
        });
}

bool NameEnterScreen::updateEditedProfile(const QString &newName) {
    if (!profiles.renameProfile(services.constants.editUser->id.value_or(0), newName))
        return false;
    // Cleared only after a successful rename: after a failure, the next attempt is still an edit
    // and does not create a second profile.
    services.constants.editUser.reset();
    return true;
}

void NameEnterScreen::endSaving(bool isStored) {
    // Lowered on failure as well, or `submitName` would refuse another try.
    showLoading = false;
    if (!isStored)
        toast.showAnew("Your profile could not be saved. Please try again.", toastDuration);
    else if (recovery.isScreenInCharge())
        services.navigation.replace(ScreenType::sideMenuView);
    else
        logLine(name, "⏭️ Skipping navigation — recovery flow active");
}
