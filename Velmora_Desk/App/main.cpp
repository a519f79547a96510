#include "App/AppDelegate.h"
#include "App/RealSurroundings.h"
#include "Platform/Files/Bundle.h"
#include "Platform/Session/EndingSignals.h"
#include "Platform/Session/LauncherEntry.h"
#include "Platform/Session/LoginItem.h"
#include "Platform/Session/SingleInstance.h"

#include <QGuiApplication>

#include <malloc.h>

int main(int argc, char **argv) {
    // Large blocks go back to the system when they are freed. Left alone, this limit grows, and they stay here.
    mallopt(M_MMAP_THRESHOLD, 128 * 1024);

    QGuiApplication application(argc, argv);
    application.setApplicationName("Velmora_Desk");
    const QString installedVersion = Bundle::versionOf(Bundle::running());
    application.setApplicationVersion(installedVersion.isEmpty() ? VERSION : installedVersion);
    application.setDesktopFileName(LauncherEntry::identifier);
    application.setQuitOnLastWindowClosed(false);
    AppDelegate *running = nullptr; // before the first turn of the event loop
    onEndingRequests([&running] { running->quit(); });

    const QStringList arguments = application.arguments().sliced(1);
    const SingleInstance instance(arguments);
    if (!instance.isFirst() || arguments.contains(SingleInstance::quitArgument))
        return 0;

    RealSurroundings surroundings;
    Services services(surroundings.all);
    AppDelegate delegate(services);
    running = &delegate;
    const SuddenEnd suddenEnd([&services] { services.link.shutdownForAppTermination(); });
    QObject::connect(&instance, &SingleInstance::startedAgain, &delegate, &AppDelegate::handleSecondStart);
    QObject::connect(&application, &QGuiApplication::aboutToQuit, &delegate, &AppDelegate::terminate);
    delegate.launch(arguments.contains(LoginItem::argument));
    return application.exec();
}
