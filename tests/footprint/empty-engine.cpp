/*
 * Creates a single QtObject in a QML engine, without a window, and idles in the event loop until
 * it is ended.
 */
#include <QGuiApplication>
#include <QQmlComponent>
#include <QQmlEngine>

int main(int argc, char **argv) {
    QGuiApplication application(argc, argv);
    QQmlEngine engine;
    QQmlComponent component(&engine);
    component.setData("import QtQuick\nQtObject {}", {});
    const std::unique_ptr<QObject> object(component.create());
    return application.exec();
}
