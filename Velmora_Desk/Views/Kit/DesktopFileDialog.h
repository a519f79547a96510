/*
 * Lets QML open a FileChooser: open() hands its arguments straight on, and the chooser's two
 * signals are passed on under the same names.
 */
#pragma once

#include "Platform/Files/FileChooser.h"

#include <QDir>
#include <QtQml/qqmlregistration.h>

// The desktop's file dialog, for QML.
class DesktopFileDialog : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QUrl homeFolder READ homeFolder CONSTANT)

public:
    DesktopFileDialog() {
        connect(&chooser, &FileChooser::chosen, this, &DesktopFileDialog::chosen);
        connect(&chooser, &FileChooser::unavailable, this, &DesktopFileDialog::unavailable);
    }

    static QUrl homeFolder() { return QUrl::fromLocalFile(QDir::homePath()); }

    Q_INVOKABLE void open(const QString &title, const QString &filterName, const QStringList &mimeTypes) {
        chooser.open(title, filterName, mimeTypes);
    }

Q_SIGNALS:
    void chosen(const QList<QUrl> &files);
    void unavailable();

private:
    // Held by value, so it ends with this object and the connections need no undoing.
    FileChooser chooser;
};
