#pragma once

#include "Models/RapidTasks.h"
#include "State/Published.h"
#include "State/ShownScreen.h"

// Which screen the main window shows beside its menu. A screen is chosen by the title of its menu row or, where it has
// none, by an id of its own, such as "Nav Swipe Game". Main thread only.
class SideMenuViewModel : public QObject {
    Q_OBJECT

    // A screen shows a dialog or is busy: the rest of the window is blurred and takes no input.
    PUBLISHED(bool, isBlurEffer, false)
    // A screen has the window to itself: all around it is clear.
    PUBLISHED(bool, hideOutlines, false)

    Q_PROPERTY(Screen *selectedView READ selectedView NOTIFY selectionChanged)
    Q_PROPERTY(QString selectedMenuItem READ selectedMenuItem NOTIFY selectionChanged)
    Q_PROPERTY(QStringList settingsItems MEMBER settingsItems CONSTANT)
    Q_PROPERTY(bool isInSettings READ isInSettings NOTIFY selectionChanged)
    Q_PROPERTY(bool isInProfile READ isInProfile NOTIFY selectionChanged)
    Q_PROPERTY(bool isWide READ isWide NOTIFY selectionChanged)

public:
    // Builds the screen of an id; one that it doesn't know leads home.
    using MakeScreen = std::function<std::unique_ptr<Screen>(const QString &id)>;

    SideMenuViewModel(Queue &main, MakeScreen make) : screenForMenuItem(std::move(make)), shown(main) {}

    // Shows a new screen, also when one of that id is there already.
    Q_INVOKABLE void selectMenuItem(const QString &id);
    // The person has clicked a row of the menu.
    Q_INVOKABLE void chooseRow(const QString &title);
    // One step up: from the editor of a rapid task to their list, from everywhere else home.
    Q_INVOKABLE void goBack();
    // The window shows something else now.
    void close();

    Screen *selectedView() const { return view.get(); }
    // The menu row that the screen belongs to.
    QString selectedMenuItem() const;

    // The menu lists the settings of the device.
    bool isInSettings() const { return settingsItems.contains(item); }
    // The profiles take the place of the menu, too.
    bool isInProfile() const { return item == "User Profile"; }
    // The menu shows titles, not only icons.
    bool isWide() const { return item == "Home" || isInSettings(); }

    // The rapid task that has been chosen for editing.
    std::optional<CategoryCreateModel> selectedRapidCategory;

Q_SIGNALS:
    void selectionChanged();

private:
    void show(const QString &id, std::shared_ptr<Screen> screen);

    const QStringList settingsItems{"Sound & Haptics", "Accessibility", "About product", "Reset"};
    const MakeScreen screenForMenuItem;
    QString item = "Home";
    std::shared_ptr<Screen> view;
    ShownScreen shown;
};
