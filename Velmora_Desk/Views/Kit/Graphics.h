#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

// Whether a graphics card draws the window.
class Graphics : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool hasCard READ hasCard CONSTANT)

public:
    // False when the processor draws it. Finds out at the first call.
    bool hasCard() const;
};
