#include "App/AppDelegate.h"
#include "App/RealSurroundings.h"
#include "Platform/Session/EndingSignals.h"
#include "Platform/Session/LoginItem.h"
#include "Platform/Session/SingleInstance.h"

#include <QGuiApplication>

int main(int argc, char **argv) {
    QGuiApplication application(argc, argv);
    application.setApplicationName("Velmora_Desk");
    application.setApplicationVersion(VERSION);
    application.setQuitOnLastWindowClosed(false);
    quitOnEndingSignals();

    const QStringList arguments = application.arguments().sliced(1);
    const SingleInstance instance(arguments);
    if (!instance.isFirst())
        return 0;

    RealSurroundings surroundings;
    Services services(surroundings.all);
    AppDelegate delegate(services);
    QObject::connect(&instance, &SingleInstance::startedAgain, &delegate, &AppDelegate::reopen);
    QObject::connect(&application, &QGuiApplication::aboutToQuit, &delegate, &AppDelegate::terminate);
    delegate.launch(arguments.contains(LoginItem::argument));
    return application.exec();
}
