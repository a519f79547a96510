#pragma once

#include "Models/RapidTasks.h"
#include "State/Published.h"
#include "State/ShownScreen.h"

// A screen that the main window can show beside its menu.
struct MenuItem {
    // Which menu is shown with it: the main one, that of the device's settings, or none.
    enum class Place { main, settings, profile };

    QString id;
    QString row; // the title of the menu row that it belongs to
    Place place;
    std::function<std::unique_ptr<Screen>()> make;
    // The screen shows what belongs to a profile, and is built anew for another one.
    bool isOfProfile = true;
};

// Which screen the main window shows beside its menu. A screen is chosen by the title of its menu row or, where it has
// none, by an id of its own, such as "Nav Swipe Game". Main thread only.
class SideMenuViewModel : public QObject {
    Q_OBJECT

    // A screen has the window to itself: all around it is clear.
    PUBLISHED(bool, hideOutlines, false)

    Q_PROPERTY(Screen *selectedView READ selectedView NOTIFY selectionChanged)
    Q_PROPERTY(QString selectedMenuItem READ selectedMenuItem NOTIFY selectionChanged)
    Q_PROPERTY(QStringList settingsItems READ settingsItems CONSTANT)
    Q_PROPERTY(bool isInSettings READ isInSettings NOTIFY selectionChanged)
    Q_PROPERTY(bool isInProfile READ isInProfile NOTIFY selectionChanged)
    Q_PROPERTY(bool isWide READ isWide NOTIFY selectionChanged)

public:
    // The first of `items` is home.
    SideMenuViewModel(Queue &main, Listeners &changes, QList<MenuItem> items)
        : main(main), items(std::move(items)), shown(main, changes) {}

    // Shows a new screen, also when one of that id is there already. An id that is not known leads home, with a
    // warning.
    Q_INVOKABLE void selectMenuItem(const QString &id);
    // The person has clicked a row of the menu.
    Q_INVOKABLE void chooseRow(const QString &title);
    // One step up: from the editor of a rapid task to their list, from everywhere else home.
    Q_INVOKABLE void goBack();
    // The window shows the menu and its screen: the one that it showed when it was closed, or else home.
    void open();
    // The window shows something else now.
    void close();
    // The device or the person has changed to another profile.
    void takeUpProfile();

    Screen *selectedView() const { return view.get(); }
    // The menu row that the screen belongs to.
    QString selectedMenuItem() const { return item->row; }
    // The rows of the menu of settings.
    QStringList settingsItems() const;

    // The menu lists the settings of the device.
    bool isInSettings() const { return item->place == MenuItem::Place::settings; }
    // The profiles take the place of the menu, too.
    bool isInProfile() const { return item->place == MenuItem::Place::profile; }
    // The menu shows titles, not only icons.
    bool isWide() const { return isHome() || isInSettings(); }

    // The rapid task that has been chosen for editing.
    std::optional<CategoryCreateModel> selectedRapidCategory;

Q_SIGNALS:
    void selectionChanged();

private:
    bool isHome() const { return item == items.begin(); }
    void show(QList<MenuItem>::const_iterator chosen, std::shared_ptr<Screen> screen);

    Queue &main;
    const QList<MenuItem> items;
    QList<MenuItem>::const_iterator item = items.begin();
    bool isOpen = false;
    std::shared_ptr<Screen> view;
    ShownScreen shown;
};
