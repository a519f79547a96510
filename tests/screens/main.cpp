#include "screens/Stage.h"
#include "support/OwnDesktop.h"

#include <QDir>
#include <QGuiApplication>
#include <QTemporaryDir>

#include <algorithm>
#include <iostream>

// screens DIR [NAME...]
// Draws the screens of the program into DIR, each in the large and in the small window. With names, only those whose
// names begin with one of them.
int main(int argc, char **argv) {
    if (argc < 2) {
        std::cerr << "screens DIR [NAME...]\n";
        return 2;
    }
    enterOwnDesktop(argv); // without a display, Qt would leave out whatever is blurred
    const QTemporaryDir folder;
    qputenv("XDG_DATA_HOME", (folder.path() + "/data").toUtf8());
    qputenv("XDG_CONFIG_HOME", (folder.path() + "/config").toUtf8());
    QGuiApplication application(argc, argv);

    const QDir target(argv[1]);
    target.mkpath(".");
    const QStringList wanted = application.arguments().mid(2);
    bool isAnyDrawn = false;
    for (const auto &[name, prepare] : Pictures::all()) {
        if (!wanted.isEmpty() &&
            std::ranges::none_of(wanted, [&](const QString &start) { return QString(name).startsWith(start); }))
            continue;
        Stage stage;
        prepare(stage);
        if (!stage.draw({1330, 850}).save(target.filePath(QString(name) + ".png")) ||
            !stage.draw({1250, 750}).save(target.filePath(QString(name) + "-small.png"))) {
            std::cerr << "screens: can't write into " << argv[1] << '\n';
            return 1;
        }
        isAnyDrawn = true;
    }
    if (!isAnyDrawn)
        std::cerr << "screens: no screen has such a name\n";
    return isAnyDrawn ? 0 : 1;
}
