#include "Platform/Windows/Clipboard.h"

#include "Platform/Windows/X11Selection.h"

#include <QGuiApplication>

Clipboard::Clipboard()
    : current("clipboard", changes, [] { return readSelection(QClipboard::Clipboard, givenBackHint); }) {
    QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, &whileAlive, [this] {
        ++count;
        current.refresh();
    });
}
