#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

// The font of the screens, and of what the program draws outside its window.
class ScreenFont : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString family READ family CONSTANT)

public:
    // Loads the font at the first call. It must be loaded only once: otherwise Qt crashes when the program ends.
    static QString family();
};
