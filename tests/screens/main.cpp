#include "screens/Stage.h"

#include <QDir>
#include <QGuiApplication>
#include <QTemporaryDir>

#include <algorithm>
#include <iostream>

#include <unistd.h>

// screens DIR [NAME...]
// Draws the screens of the program into DIR, each in the large and in the small window. With names, only those whose
// names begin with one of them.
int main(int argc, char **argv) {
    if (argc < 2) {
        std::cerr << "screens DIR [NAME...]\n";
        return 2;
    }
    // On a display of its own: without one, Qt would leave out whatever is blurred.
    if (!qEnvironmentVariableIsSet("INSIDE_DESKTOP")) {
        QList<char *> command = {const_cast<char *>(SOURCE_DIR "/tests/support/with-desktop")};
        command.append(QList<char *>(argv, argv + argc + 1));
        execv(command[0], command.data());
        return 1;
    }
    const QTemporaryDir folder;
    qputenv("XDG_DATA_HOME", (folder.path() + "/data").toUtf8());
    qputenv("XDG_CONFIG_HOME", (folder.path() + "/config").toUtf8());
    QGuiApplication application(argc, argv);

    const QDir target(argv[1]);
    target.mkpath(".");
    const QStringList wanted = application.arguments().mid(2);
    for (const auto &[name, prepare] : Pictures::all()) {
        if (!wanted.isEmpty() &&
            std::ranges::none_of(wanted, [&](const QString &start) { return QString(name).startsWith(start); }))
            continue;
        Stage stage;
        prepare(stage);
        stage.draw({1330, 850}).save(target.filePath(QString(name) + ".png"));
        stage.draw({1250, 750}).save(target.filePath(QString(name) + "-small.png"));
    }
    return 0;
}
