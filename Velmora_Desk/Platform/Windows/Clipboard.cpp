/*
 * Follows what any program copies, over the Wayland clipboard where one can be made and over Qt's
 * otherwise. Each change updates the count and has the text read again in the background; put()
 * writes by the same route, with a mark that keeps its own text out of the count.
 */
#include "Platform/Windows/Clipboard.h"

#include "Platform/Windows/Compositor.h"
#include "Platform/Windows/X11Selection.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

Clipboard::Clipboard()
    : current("clipboard", changes, [this] {
          return ofWayland ? ofWayland->readText() : readSelection(QClipboard::Clipboard, givenBackHint);
      }) {
    const auto hear = [this] {
        const QClipboard &here = *QGuiApplication::clipboard();
        // Adds 0 or 1. The text is read again even when this program put it there.
        count += !(ofWayland ? ofWayland->isOurs() : here.ownsClipboard() && here.mimeData()->hasFormat(ownHint));
        current.refresh();
    };
    // KWin hides from X11 programs what is copied while a Wayland window is in front.
    if (isWaylandSession())
        ofWayland = WaylandClipboard::create([] {},
                                             [=, this] {
                                                 if (isStarted)
                                                     QMetaObject::invokeMethod(&whileAlive, hear);
                                             });
    // Set only once ofWayland is assigned, because hear reads that pointer.
    isStarted = true;
    if (!ofWayland)
        QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, &whileAlive, hear);
}

void Clipboard::put(const QString &text) {
    if (ofWayland)
        ofWayland->offer(copiedText(text));
    else
        QMetaObject::invokeMethod(&whileAlive, [text] {
            const auto data = new QMimeData;
            data->setText(text);
            data->setData(ownHint, "1");
            QGuiApplication::clipboard()->setMimeData(data);
        });
}
