#pragma once

#include "State/ImageCache.h"

#include <QQmlEngine>

// Whether all that the screens are built of is installed; what isn't, such as a module of Qt's, stands on the console.
bool canShowScreens();

// Gives the engine what the screens' QML needs from outside: its module, the pictures of the image folder as
// `imageCache`, and the icons of applications as "image://application/NAME".
void prepareEngine(QQmlEngine &engine, ImageCache &images);
