#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

// What draws the window.
class Graphics : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool hasCard READ hasCard CONSTANT)

public:
    // A graphics card does, not the processor. Found out at the first question.
    bool hasCard() const;
};
