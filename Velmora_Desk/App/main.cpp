#include "App/AppDelegate.h"
#include "App/RealSurroundings.h"
#include "Platform/Files/Bundle.h"
#include "Platform/Session/EndingSignals.h"
#include "Platform/Session/LauncherEntry.h"
#include "Platform/Session/LoginItem.h"
#include "Platform/Session/SingleInstance.h"
#include "Platform/Windows/Compositor.h"

#include <QGuiApplication>

#include <malloc.h>

int main(int argc, char **argv) {
    // Large blocks go back to the system when they are freed. Left alone, this limit grows, and they stay here.
    mallopt(M_MMAP_THRESHOLD, 128 * 1024);

    // An X11 program in a Wayland session too: only so it knows the keyboard's layout and the clipboard there.
    std::vector<char *> given(argv, argv + argc);
    char platform[] = "-platform", x11[] = "xcb";
    if (isWaylandSession() && qEnvironmentVariableIsSet("DISPLAY"))
        given.insert(given.end(), {platform, x11});
    argc = int(given.size());
    QGuiApplication application(argc, given.data());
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
