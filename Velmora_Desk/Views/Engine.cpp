#include "Views/Engine.h"

#include "Base/Log.h"
#include "Platform/Programs/ApplicationIcon.h"

#include <QOpenGLContext>
#include <QQmlComponent>
#include <QQmlContext>
#include <QQuickImageProvider>

// What Qt::AA_ShareOpenGLContexts does at the start of every program, for those that may never open a window.
Q_GUI_EXPORT void qt_gl_set_global_share_context(QOpenGLContext *context);

namespace {

// A web page can be shown only in a window whose graphics share with all others.
void shareGraphics() {
    if (QOpenGLContext::globalShareContext())
        return;
    const auto shared = new QOpenGLContext;
    shared->create();
    qt_gl_set_global_share_context(shared);
}

class ApplicationIcons : public QQuickImageProvider {
public:
    ApplicationIcons() : QQuickImageProvider(Image, ForceAsynchronousImageLoading) {}

    QImage requestImage(const QString &address, QSize *size, const QSize &requestedSize) override {
        const QImage icon = applicationIcon(QUrl::fromPercentEncoding(address.toUtf8()), requestedSize.width());
        *size = icon.size();
        return icon;
    }
};

} // namespace

bool canShowScreens() {
    shareGraphics(); // else the module for web pages wants to, in a thread that may not
    QQmlEngine engine;
    engine.addImportPath(":/");
    for (const QString &name : QDir(":/Velmora").entryList({"*.qml"}))
        if (const QQmlComponent screen(&engine, QUrl("qrc:/Velmora/" + name)); screen.isError()) {
            logLine(screen.errorString().trimmed());
            return false;
        }
    return true;
}

void prepareEngine(QQmlEngine &engine, ImageCache &images) {
    shareGraphics();
    engine.addImportPath(":/");
    engine.addImageProvider("application", new ApplicationIcons);
    engine.rootContext()->setContextProperty("imageCache", &images);
}
