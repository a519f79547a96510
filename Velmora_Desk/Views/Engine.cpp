#include "Views/Engine.h"

#include "Platform/ApplicationIcon.h"

#include <QQmlContext>
#include <QQuickImageProvider>

namespace {

class ApplicationIcons : public QQuickImageProvider {
public:
    ApplicationIcons() : QQuickImageProvider(Image, ForceAsynchronousImageLoading) {}

    QImage requestImage(const QString &name, QSize *size, const QSize &requestedSize) override {
        const QImage icon = applicationIcon(name, requestedSize.width());
        *size = icon.size();
        return icon;
    }
};

} // namespace

void prepareEngine(QQmlEngine &engine, ImageCache &images) {
    engine.addImportPath(":/");
    engine.addImageProvider("application", new ApplicationIcons);
    engine.rootContext()->setContextProperty("imageCache", &images);
}
