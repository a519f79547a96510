#pragma once

#include "Platform/Files/FileChooser.h"

#include <QDir>
#include <QtQml/qqmlregistration.h>

// The desktop's file dialog, for QML.
class DesktopFileDialog : public FileChooser {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QUrl homeFolder READ homeFolder CONSTANT)

public:
    static QUrl homeFolder() { return QUrl::fromLocalFile(QDir::homePath()); }
};
