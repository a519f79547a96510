#include <QGuiApplication>
#include <QQuickWindow>
#include <QtQml/qqmlextensionplugin.h>

Q_IMPORT_QML_PLUGIN(VelmoraPlugin)

int main(int argc, char **argv) {
    QGuiApplication application(argc, argv);
    application.setApplicationName("Velmora_Desk");

    QQuickWindow window;
    window.setTitle("Quelbrin Keyboard");
    window.resize(1330, 850);
    window.show();
    return application.exec();
}
