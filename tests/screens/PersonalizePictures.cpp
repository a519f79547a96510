/*
 * Registers pictures of the screen on which the home screen is arranged. All but the one of the
 * file dialog go through open(), which starts the program at home, opens the menu item and unfolds
 * a section. openWith() then replaces the widgets and the wallpaper, and withDrawer() pins apps on
 * top of that. The helpers return the view, so that an entry can go on changing it before main
 * draws the window.
 */
#include "screens/Stage.h"
#include "ViewModels/Personalize/WidgetFactory.h"
#include "Views/Personalize/PersonalizeView.h"

#include <QTemporaryDir>

namespace {

// An entry that wants the pointer elsewhere has to move it after this call, since the last move
// counts.
PersonalizeView &open(Stage &stage, const QString &section = {}) {
    stage.program.startAtHome();
    auto &view = stage.program.openMenu<PersonalizeView>("Personalize");
    stage.program.stayConnected(2s);
    view.toggleSection(section);
    stage.movePointerTo({700, 10});
    return view;
}

// The screen with these widgets, each at the cell of that number, on that wallpaper.
PersonalizeView &openWith(Stage &stage, const QString &wallpaper, const QList<std::pair<QString, int>> &widgets,
                          const QString &section = {}) {
    // The section is unfolded before the widgets and the wallpaper are replaced.
    PersonalizeView &view = open(stage, section);
    view.model.change([&](HomeScreen &home) {
        // Emptied first, so that the cells given don't collide with widgets that the program has
        // placed by itself.
        home.grid = {};
        for (const auto &[name, cell] : widgets) {
            // Takes the size from the name: "MusicPlayer2x4Widget" without its last 6 letters is
            // "MusicPlayer2x4", whose last 3 are "2x4". Every name must end in a size of three
            // letters and "Widget", as the result is used unchecked.
            const WidgetSize size = *sizeFromText(name.chopped(6).right(3));
            placeWidget(home.grid, *makeWidgetModel(name, size), *cellOfNumber(cell));
        }
        return true;
    });
    view.selectWallpaper(wallpaper);
    return view;
}

PersonalizeView &withDrawer(Stage &stage) {
    PersonalizeView &view =
        openWith(stage, "abyss", {{"MusicPlayer2x4Widget", 1}, {"AppDrawer2x2Widget", 9}, {"MusicPlayer2x2Widget", 11}},
                 "application");
    // Pinned one by one, after openWith() has put the 2x2 drawer at cell 9.
    for (const qint64 appId : {1, 2, 3, 9, 11})
        view.model.applyPinToDrawerChange(appId, true);
    return view;
}

const Pictures pictures = {
    {"PersonalizeView", [](Stage &stage) { open(stage); }},
    {"PersonalizeView-wallpapers",
     [](Stage &stage) {
         openWith(stage, "peaks",
                  {{"Calender1x1Widget", 1}, {"Tally1x1Widget", 2}, {"Camera1x1Widget", 3}, {"Music1x1Widget", 4}},
                  "wallpaper");
         stage.movePointerTo({900, 400});
     }},
    {"PersonalizeView-widgets",
     [](Stage &stage) {
         openWith(stage, "mirror",
                  {{"ClipBoard2x2Widget", 1},
                   {"SystemMonitor2x2Widget", 3},
                   {"Calendar2x2Widget", 9},
                   {"VoiceTyping1x1Widget", 11},
                   {"GameKey1x1Widget", 12},
                   {"Audio1x1Widget", 15}},
                  "widgets");
         stage.movePointerTo({280, 340});
     }},
    {"PersonalizeView-drawer", [](Stage &stage) { withDrawer(stage); }},
    {"PersonalizeView-drawer-open", [](Stage &stage) { withDrawer(stage).grid.drawer.toggleLeftExpansion(); }},
    {"PersonalizeView-rapid",
     [](Stage &stage) {
         PersonalizeView &view = openWith(stage, "eclipse", {{"Gmail1x1Widget", 1}}, "rapidTasks");
         view.model.addWidget(view.rapidTasks.pairs().first().wide);
     }},
    {"PersonalizeView-toast", [](Stage &stage) { openWith(stage, "fleet", {}).model.showNoSpaceToast(); }},
    {"PersonalizeView-market", [](Stage &stage) { open(stage).showWidgetMarketDialogue = true; }},
    {"PersonalizeView-add", [](Stage &stage) { open(stage).appDialog.open(); }},
    {"PersonalizeView-files",
     [](Stage &stage) {
         stage.show("qrc:/Velmora/PlainPicturesDialog.qml", {{"folder", QUrl("qrc:/")}});
     }},
    {"PersonalizeView-syncing", [](Stage &stage) { open(stage).uploads.runningUploads = 1; }},
    {"PersonalizeView-cropper",
     [](Stage &stage) {
         // The folder is deleted with all its files at the end of this function, so the second
         // that the program gets for the cropping has to pass in here.
         const QTemporaryDir folder;
         // Cuts out 512 by 340 pixels, beginning 60 below the top edge.
         QImage(":/images/peaks.svg").copy(0, 60, 512, 340).save(folder.filePath("Peaks.png"));
         open(stage).cropper.crop({folder.filePath("Peaks.png")});
         stage.program.stayConnected(1s);
     }},
};

} // namespace
