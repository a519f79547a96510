#pragma once

#include "State/Exposed.h"
#include "State/Published.h"
#include "State/Toast.h"
#include "ViewModels/DisconnectRecovery.h"

class UserProfiles;

// Gives a new profile its name, or changes the name of the one that is being edited.
class NameEnterScreen : public Screen {
    Q_OBJECT
    PUBLISHED(QString, profileName)
    PUBLISHED(bool, showLoading, false)
    EXPOSED(Toast, toast)
    // Who has no profile yet can't go back, but may do without a name.
    PUBLISHED(bool, hasCurrentUser, false)

public:
    NameEnterScreen(const ScreenServices &services, UserProfiles &profiles);

    void appear() override;
    void disappear() override;

    // What is in the field now; `profileName` has as much of it as a name may be long.
    Q_INVOKABLE void enterName(const QString &text);
    Q_INVOKABLE void submitName();
    Q_INVOKABLE void skip();
    Q_INVOKABLE void goBack() { services.navigation.pop(); }

private:
    bool updateEditedProfile(const QString &newName);
    void endSaving(bool isStored);

    const ScreenServices &services;
    UserProfiles &profiles;
    DisconnectRecovery recovery;
    Timer editedName;
};
