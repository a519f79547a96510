/*
 * Registers pictures of the list of rapid tasks and of their editor. The helpers build on each
 * other: list() stores four tasks and opens the list, editor() goes on from there to an empty
 * editor, and editorOfFirstTask() to one that holds a task. The entries then set fields or call
 * methods of the returned screen directly, mostly without clicks. Whatever the screen is to show
 * from the tables has to be stored before it is opened.
 */
#include "screens/Stage.h"
#include "Views/RapidTasks/Editor/RapidTaskScreen.h"
#include "Views/RapidTasks/List/RapidTaskListScreen.h"

namespace {

// The six tasks that everybody has, and some of the person's own.
RapidTaskListScreen &list(Stage &stage) {
    TestProgram &program = stage.program;
    program.startAtHome();
    // Raised before each use, so the four tasks get the categories 2, 3, 4 and 5.
    qint64 tag = 1;
    for (const char *name : {"Отчёт за неделю", "A name that is far too long for the two lines that a card has for it",
                             "Export model", "Focus"})
        program.tables.rapidTasks.insertRapidTask(
            {.userId = *program.constants.currentUserId(), .rapidTask = name, .categoryId = ++tag},
            {{.action = {.ActionType = "Macro", .ActionName = "SAVE"}}, {.action = {.ActionName = "Mute"}}});
    auto &screen = program.openMenu<RapidTaskListScreen>("Rapid Tasks");
    program.stayConnected(1s);
    stage.movePointerTo({700, 10});
    return screen;
}

RapidTaskScreen &editor(Stage &stage) {
    list(stage);
    return stage.program.openMenu<RapidTaskScreen>("Rapid Task Create");
}

// The click makes the editor the selected view. Were another view selected by then, the cast to a
// reference would throw std::bad_cast.
RapidTaskScreen &editorOfFirstTask(Stage &stage) {
    list(stage).clickTask(1);
    stage.program.stayConnected(1s);
    return dynamic_cast<RapidTaskScreen &>(*stage.program.sideMenu.selectedView());
}

const Pictures pictures = {
    {"RapidTaskList",
     [](Stage &stage) {
         list(stage);
         stage.pointAt("Options of Dictate to Gemini");
     }},
    {"RapidTaskList-loading", [](Stage &stage) { list(stage).isLoading = true; }},
    {"RapidTaskList-empty",
     [](Stage &stage) {
         // The chip and the search text narrow the list together, until no task is left.
         RapidTaskListScreen &screen = list(stage);
         screen.selectCategoryChip(3);
         screen.searchText = "Gemini";
         stage.pointAt("3D Modeling");
     }},
    {"RapidTaskList-delete", [](Stage &stage) { list(stage).requestDelete(1); }},

    {"RapidTaskEditor", [](Stage &stage) { editor(stage); }},
    {"RapidTaskEditor-dragging",
     [](Stage &stage) {
         editorOfFirstTask(stage).catalogue.isExpandedSystemAction = true;
         // Lays the window out in the size of the large picture, so that the two centres are taken
         // where the controls come to rest.
         stage.draw({1330, 850});
         const QPointF from = stage.window.centreOf("Turn On Wi-Fi"), to = stage.window.centreOf("2. Delay 2 Sec");
         stage.window.mouse(QEvent::MouseButtonPress, from);
         // Moves in four equal steps to a point 150 right of and 20 below the target's centre.
         // From (100, 100) to a target at (300, 500) the first step ends at (187.5, 205) and the
         // last at (450, 520). The button is never released, so the drag is still going on when
         // the picture is drawn.
         for (int step = 1; step <= 4; ++step)
             stage.window.mouse(QEvent::MouseMove, from + (to + QPointF(150, 20) - from) * step / 4);
     }},
    {"RapidTaskEditor-applications",
     [](Stage &stage) {
         RapidTaskScreen &screen = editorOfFirstTask(stage);
         // The apps have to be set before load() is called on the screen.
         stage.program.constants.installedApps = stage.program.constants.defaultApp;
         screen.load();
         screen.catalogue.isExpandedApplicationSection = true;
         screen.editors.toggleMacroSection();
         stage.pointAt("Delete step 3");
     }},
    {"RapidTaskEditor-adding", [](Stage &stage) { editor(stage).appDialog.open(); }},
    {"RapidTaskEditor-macro",
     [](Stage &stage) {
         ActionEditors &editors = editor(stage).editors;
         editors.toggleMacroSection();
         editors.isExpandedMacro = true;
         editors.textInput = "Kind regards,\nMarie";
         editors.addTextAction();
         // Replaces the text that was just added as an action, so this one stays in the field.
         editors.textInput = QString("A text that runs over many lines. ").repeated(9);
         stage.pointAt("Create");
     }},
    {"RapidTaskEditor-invalid", [](Stage &stage) { editor(stage).submitRapidTask(); }},
    {"RapidTaskEditor-unadded",
     [](Stage &stage) {
         RapidTaskScreen &screen = editorOfFirstTask(stage);
         // The text and the delay are entered but not added as actions before the task is
         // submitted.
         screen.editors.textInput = "Kind regards,\nMarie";
         screen.editors.increaseDelay();
         screen.submitRapidTask();
     }},
    {"RapidTaskEditor-gone",
     [](Stage &stage) {
         RapidTaskScreen &screen = editorOfFirstTask(stage);
         // Deleted only once the editor has it open, so that the submit meets a task that is gone.
         stage.program.tables.rapidActions.deleteCategory(1, *stage.program.constants.currentUserId());
         screen.submitRapidTask();
     }},
    {"RapidTaskEditor-invalid-macro", [](Stage &stage) { editor(stage).editors.addMacroAction(); }},
    {"RapidTaskEditor-saved", [](Stage &stage) { editorOfFirstTask(stage).submitRapidTask(); }},
};

} // namespace
