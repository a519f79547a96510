#pragma once

#include <QObject>
#include <QProperty>

// A value of a screen or view model that its QML shows, follows and may change. In a class with Q_OBJECT, before all
// else; what follows is public.
//
//     PUBLISHED(bool, showLoading, true)
#define PUBLISHED(Type, name, ...)                                                                                     \
    Q_PROPERTY(Type name MEMBER name BINDABLE name##Bindable)                                                          \
public:                                                                                                                \
    QProperty<Type> name{__VA_ARGS__};                                                                                 \
    QBindable<Type> name##Bindable() { return &name; }
