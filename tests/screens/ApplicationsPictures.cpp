/*
 * Sets up the Applications screen in the states of which pictures are taken. The helpers build on
 * each other: applications() opens the screen with an app selected, withMacros() and addDialog()
 * go on from there, and each picture adds its last step. DoubleClickTest runs through the
 * registered pictures as well, each on a new Stage, so no picture may count on what another has
 * done.
 */
#include "screens/Stage.h"
#include "Views/Applications/ApplicationView.h"

namespace {

// With Safari selected, which the computer seems to have.
ApplicationView &applications(Stage &stage) {
    TestProgram &program = stage.program;
    program.startAtHome();
    auto &view = program.openMenu<ApplicationView>("Applications");
    // Entries 1, 2 and 3 of the default apps, whatever this machine has installed; the first, at
    // 0, is left out.
    program.constants.installedApps = program.constants.defaultApp.mid(1, 3);
    program.tables.applications.updateIsAvailable(2, *program.constants.currentUserId(), true);
    view.selectApp(2);
    // A known resting place for the pointer. Pictures that point at something must do so after
    // this call.
    stage.movePointerTo({700, 10});
    return view;
}

ApplicationView &withMacros(Stage &stage) {
    ApplicationView &view = applications(stage);
    // An ordinary name, one in another script and one that has to be cut short.
    for (const char *name : {"Copy line", "Выделить всё", "A name that is far too long for a tile"})
        view.viewModel.createMacro(name, "CTRL + C", "55+8");
    view.grid.place("1_macros", 1);
    view.macros.setExpanded(true);
    stage.program.stayConnected(2s);
    return view;
}

AppApplicationDialog &addDialog(Stage &stage) {
    AppApplicationDialog &dialog = applications(stage).appDialog;
    dialog.open();
    settle(); // it looks for what is really here
    AppConstants &constants = stage.program.constants;
    // Must follow the wait, or the result of the real search would take the place of this list.
    // The signal then tells the dialog of the change.
    constants.installedApps = constants.defaultApp.mid(1, 3);
    Q_EMIT constants.applicationsChanged();
    return dialog;
}

const Pictures pictures = {
    {"Applications",
     [](Stage &stage) {
         // Without the helper, so no app is selected and the list isn't replaced.
         stage.program.startAtHome();
         stage.program.openMenu<ApplicationView>("Applications");
     }},
    {"Applications-selected",
     [](Stage &stage) {
         applications(stage);
         stage.pointAt("Shortcut: Close Tab");
     }},
    {"Applications-tools",
     [](Stage &stage) {
         applications(stage).toggleTools();
         stage.pointAt("Restore to default");
     }},
    {"Applications-tools-none",
     [](Stage &stage) {
         ApplicationView &view = applications(stage);
         view.toggleTools();
         // Matches no tool, to show the empty result.
         view.toolSearch = "nothing";
     }},
    {"Applications-macros", [](Stage &stage) { withMacros(stage).macros.toggleMacroSelection(2); }},
    {"Applications-macros-form",
     [](Stage &stage) {
         MacrosSection &macros = withMacros(stage).macros;
         macros.toggleCreation();
         stage.draw({1330, 850});
         // Capture has to be on before the keys come, or they would act as ordinary input. They
         // arrive one by one: Control, Shift, Tab.
         macros.keys.startKeyCapture();
         for (const Qt::Key key : {Qt::Key_Control, Qt::Key_Shift, Qt::Key_Tab})
             stage.window.press(key);
     }},
    {"Applications-alert", [](Stage &stage) { applications(stage).macros.saveMacro(); }},
    {"Applications-full",
     [](Stage &stage) {
         ShortcutGrid &grid = applications(stage).grid;
         // All four are placed at 0, one after the other.
         for (const char *key : {"6_shortcut", "7_shortcut", "8_shortcut", "9_shortcut"})
             grid.place(key, 0);
     }},
    {"Applications-delete", [](Stage &stage) { applications(stage).showDeleteDialog = true; }},
    {"Applications-add", [](Stage &stage) { addDialog(stage); }},
    {"Applications-add-none", [](Stage &stage) { addDialog(stage).text = "nothing"; }},
    {"Applications-add-waiting", [](Stage &stage) { addDialog(stage).addApplication(4); }},
};

} // namespace
