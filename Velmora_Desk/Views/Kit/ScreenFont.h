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
    // It is loaded with the first question, once for the whole program: a file that Qt holds twice crashes its end.
    static QString family();
};
