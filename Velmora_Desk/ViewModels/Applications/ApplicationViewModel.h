#pragma once

#include "Base/Clock.h"
#include "Models/Applications.h"
#include "Models/Shortcuts.h"
#include "State/Exposed.h"
#include "State/Published.h"
#include "State/Toast.h"

class ApplicationLookup;
class DeviceImages;
class PersonalizeViewModel;
struct ScreenServices;

// The current user's applications, and all that belongs to the selected one, as they are stored. A change is made to
// what is stored then, and sent if that has worked; without a selected application there is none. Main thread only.
class ApplicationViewModel : public QObject {
    Q_OBJECT
    PUBLISHED(bool, isAppPinToDrawer, false)
    PUBLISHED(bool, isAppShortcutEnabledForSelectedApp, false)
    EXPOSED(Toast, toast)

public:
    struct Needs {
        ScreenServices &services;
        ApplicationLookup &lookup;
        PersonalizeViewModel &personalize;
        DeviceImages &images;
    };

    explicit ApplicationViewModel(Needs needs);

    // Reads everything anew. What can't be read stays as it was.
    void load();

    // The applications.

    // Tells the device what is stored, and again when it is known which applications this computer has now.
    void synchronize();
    QList<qint64> applicationIds() const;
    bool isApplicationAvailable(qint64 appId) const;

    // An application that the user doesn't have yet is stored first, with its default shortcuts.
    bool selectApplication(qint64 appId);
    const std::optional<ApplicationData> &selectedApp() const { return selected; }

    Q_INVOKABLE void setPinToDrawer(bool isPinned);
    Q_INVOKABLE void setAppShortcutEnabled(bool isEnabled);
    bool deleteApplication();

    // The shortcuts: those that the application offers, and those of them and of its macros that the device shows.

    const QList<ShortcutData> &shortcutsData() const { return offered; }
    const QList<ShortcutData> &selectedShortcuts() const { return chosen; }
    bool isShortcutSelected(const ShortcutData &item) const { return chosen.contains(item); }
    // Applies `edit` to the list of shortcuts that the device shows. False when `edit` returns false or storing fails.
    using Edit = std::function<bool(QList<ShortcutType> &)>;
    bool changeShortcuts(const Edit &edit);
    Q_INVOKABLE void restoreDefaultShortcuts();

    // The macros.

    const QList<ShortcutData> &appMacros() const { return macros; }
    bool createMacro(const QString &name, const QString &windows, const QString &mac);
    bool deleteMacro(qint64 macroId);

Q_SIGNALS:
    // Everything has been read anew.
    void changed();

private:
    ApplicationData applicationForId(qint64 appId) const;
    qint64 userId() const;
    bool storeMissingRow(const ApplicationData &application);
    bool read(const ApplicationData &application, const std::optional<ApplicationDBModel> &rows);
    bool storeShortcuts(const Edit &edit);

    bool tellOfApplications();
    bool tellOfMacros();

    const Needs needs;
    const QList<ApplicationData> applications; // the catalogue
    std::optional<ApplicationDBModel> userApplicationDB;

    std::optional<ApplicationData> selected;
    QList<ShortcutData> offered, chosen, macros;
};
