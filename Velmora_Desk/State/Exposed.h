#pragma once

#include <QObject>

// An object, or a reference to one, that is a member of a screen and that its QML reaches by the same name. In a class
// with Q_OBJECT, before all else; what follows is public.
//
//     EXPOSED(EntryList, wallpapers)
#define EXPOSED(Type, name)                                                                                            \
    Q_PROPERTY(QObject *name READ name##Object CONSTANT)                                                               \
public:                                                                                                                \
    Type name;                                                                                                         \
    QObject *name##Object() { return &name; }
