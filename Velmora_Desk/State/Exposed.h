#pragma once

#include <QObject>

// Declares a member that is an object, or a reference to one, and lets QML use it by the same name. Write it at the top
// of a class with Q_OBJECT; what follows is public.
//
//     EXPOSED(EntryList, wallpapers)
#define EXPOSED(Type, name)                                                                                            \
    Q_PROPERTY(QObject *name READ name##Object CONSTANT)                                                               \
public:                                                                                                                \
    Type name;                                                                                                         \
    QObject *name##Object() { return &name; }
