#pragma once

#include "State/Screen.h"
#include "ViewModels/Personalize/PersonalizeViewModel.h"
#include "Views/Applications/Adding/AppApplicationDialog.h"
#include "Views/Personalize/GridEditor.h"
#include "Views/Personalize/RapidTaskShelf.h"
#include "Views/Personalize/WallpaperCropper.h"

#include <QUrl>

class DefaultRapidTasksManager;

// Where the person dresses the device's home screen: a picture of it, and beside that four sections of what can go on
// it.
class PersonalizeView : public Screen {
    Q_OBJECT
    EXPOSED(PersonalizeViewModel &, model)
    EXPOSED(UserWallpapers &, uploads)
    EXPOSED(GridEditor, grid)
    EXPOSED(WallpaperCropper, cropper)
    EXPOSED(RapidTaskShelf, rapidTasks)
    EXPOSED(AppApplicationDialog, appDialog)
    // What the sections offer.
    EXPOSED(EntryList, wallpapers)
    EXPOSED(EntryList, applications)
    EXPOSED(EntryList, catalogue)
    EXPOSED(EntryList, rapidWidgets)    // `square` and `wide`: the two of one task
    PUBLISHED(QString, expandedSection) // "wallpaper", "application", "widgets", "rapidTasks" or empty
    PUBLISHED(QString, background)      // where to read it
    PUBLISHED(bool, showWidgetMarketDialogue, false)

public:
    struct Needs {
        ScreenServices &services;
        PersonalizeViewModel &model;
        UserWallpapers &wallpapers;
        ApplicationAdder &adder;
        DefaultRapidTasksManager &defaultRapidTasks;
    };

    // `viewFrom` is the id of the menu item.
    PersonalizeView(const QString &viewFrom, Needs needs);

    void load() override;
    void appear() override;
    void disappear() override;

    Q_INVOKABLE void toggleSection(const QString &section);

    Q_INVOKABLE void selectWallpaper(const QString &imageName);
    Q_INVOKABLE void deleteWallpaper(const QString &imageName) { uploads.deleteWallpaper(imageName); }
    Q_INVOKABLE void addWallpapersFromPC();
    Q_INVOKABLE void cropPictures(const QList<QUrl> &files);

    // These go by the `id` of an entry of the sections.
    Q_INVOKABLE void addWidgetByClick(const QString &id);
    Q_INVOKABLE void startWidgetDrag(const QString &id);

    Q_INVOKABLE void goToRapidTasks();

Q_SIGNALS:
    // The desktop's file dialog is wanted; `cropPictures` takes its answer.
    void picturesWanted();

private:
    void showWallpapers();
    void sayThatThereAreEnough();
    void showOffers();
    bool isOffered(const WidgetModel &widget) const;

    const QString viewFrom;
    ScreenServices &services;
    DefaultRapidTasksManager &defaultRapidTasks;
    const QList<WidgetModel> availableWidgets;
    QHash<QString, WidgetModel> offers; // by their ids
};
