/*
 * Registers two bundled font files at the first call and returns the regular one's family name,
 * empty if loading failed.
 */
#include "Views/Kit/ScreenFont.h"

#include <QFontDatabase>

QString ScreenFont::family() {
    static const QString name = [] {
        QFontDatabase::addApplicationFont(":/fonts/Oxanium-Bold.ttf");
        const int regular = QFontDatabase::addApplicationFont(":/fonts/Oxanium-Regular.ttf");
        return QFontDatabase::applicationFontFamilies(regular).value(0);
    }();
    return name;
}
