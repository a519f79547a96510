#pragma once

#include "State/ImageCache.h"

#include <QQmlEngine>

// Gives the engine what the screens' QML needs from outside: its module, the pictures of the image folder as
// `imageCache`, and the icons of applications as "image://application/NAME".
void prepareEngine(QQmlEngine &engine, ImageCache &images);
