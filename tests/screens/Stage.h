#pragma once

#include "Views/TestProgram.h"
#include "Views/TestWindow.h"

// The main window of a program that is led to the state to be drawn.
class Stage {
public:
    TestProgram program;

    // Shows a component by itself in place of the stack of screens.
    void show(const QString &component, const QVariantMap &properties = {});
    void movePointerTo(QPoint place);
    // Moves the pointer to the control of that name, once that has come to rest.
    void pointAt(const QString &name);

    // Draws the window as soon as nothing moves in it any more, or after two seconds.
    QImage draw(QSize size);

    TestWindow window{program};
};

// The pictures of one family of screens. Each has its name, and a function that leads the program there:
//
//     const Pictures pictures = {
//         {"SetupScreen", [](Stage &stage) { stage.program.start(); }},
//     };
class Pictures {
public:
    using Picture = std::pair<const char *, std::function<void(Stage &)>>;

    Pictures(std::initializer_list<Picture> pictures) { all().append(pictures); }

    static QList<Picture> &all() {
        static QList<Picture> pictures;
        return pictures;
    }
};
