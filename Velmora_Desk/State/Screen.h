#pragma once

#include <QObject>

// One screen of the main window: its state, its rules and its delays. NAME.qml, named after the class, draws it and
// forwards the clicks. A screen that is covered by another stays alive and goes on hearing what it has subscribed to.
class Screen : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString qmlName READ qmlName CONSTANT)

public:
    using QObject::QObject;

    QString qmlName() const { return metaObject()->className(); }

    // Reads what it shows, before it appears and after each change of what is stored: by the person, by the device, or
    // by a switch to another profile. It never stores and never sends, and what can't be read stays as it was.
    virtual void load() {}

    // It is now on top of the stack, whether or not a window shows it. Being built is not appearing.
    virtual void appear() {}
    virtual void disappear() {}
};
