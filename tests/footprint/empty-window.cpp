/*
 * Shows a window that holds nothing but an empty rectangle of 1330 by 850, and idles until it is
 * ended.
 */
#include <QGuiApplication>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickView>

int main(int argc, char **argv) {
    QGuiApplication application(argc, argv);
    QQuickView window;
    QQmlComponent component(window.engine());
    component.setData("import QtQuick\nRectangle { width: 1330; height: 850 }", {});
    window.setContent({}, &component, component.create());
    window.show();
    return application.exec();
}
