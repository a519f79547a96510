#pragma once

#include <QObject>
#include <QProperty>

// Declares a member whose value QML shows, follows and may change. Write it at the top of a class with Q_OBJECT; what
// follows is public.
//
//     PUBLISHED(bool, showLoading, true)
#define PUBLISHED(Type, name, ...)                                                                                     \
    Q_PROPERTY(Type name MEMBER name BINDABLE name##Bindable)                                                          \
public:                                                                                                                \
    QProperty<Type> name{__VA_ARGS__};                                                                                 \
    QBindable<Type> name##Bindable() { return &name; }
