#include "App/AppDelegate.h"
#include "App/RealSurroundings.h"
#include "Platform/Files/Bundle.h"
#include "Platform/Session/EndingSignals.h"
#include "Platform/Session/FirstRun.h"
#include "Platform/Session/LauncherEntry.h"
#include "Platform/Session/LoginItem.h"
#include "Platform/Session/SingleInstance.h"
#include "Platform/Windows/Compositor.h"
#include "Views/Engine.h"
#include "Voice/ModelTrial.h"

#include <QDir>
#include <QGuiApplication>
#include <QSessionManager>

#include <csignal>
#include <malloc.h>
#include <unistd.h>

namespace {

constexpr auto proof = 10s; // a version that runs for so long runs

// Also on the screen: whoever starts the program from the launcher sees no console.
int refuse(const QString &reason) {
    logLine(reason);
    SystemClock clock;
    MainQueue main;
    const SleepAndLock screen;
    GlobalToastManager toasts(clock, main, screen);
    toasts.show(reason, 8s);
    const Timer end = clock.after(8s, main, [] { QCoreApplication::exit(EXIT_FAILURE); });
    return QCoreApplication::exec();
}

// Needs no display.
int endRunningOne(int argc, char **argv) {
    const QCoreApplication application(argc, argv);
    const SingleInstance instance(application.arguments().sliced(1));
    return 0;
}

} // namespace

int main(int argc, char **argv) {
    const std::string_view first = argc > 1 ? argv[1] : "";
    if (first == SingleInstance::quitArgument)
        return endRunningOne(argc, argv);
    if (first == ModelTrial::argument && argc == 3)
        ModelTrial::run(argv[2]);
    FirstRun firstRun(argv);
    if (first == FirstRun::trialArgument)
        alarm(60); // whoever tries this version out must not wait for ever

    // Blocks above this size go back to the system when they are freed. If it isn't set, the limit grows, and they
    // stay.
    mallopt(M_MMAP_THRESHOLD, 128 * 1024);

    // That nobody reads the console any more is no reason to end. This is a handler, as the programs that this one
    // starts would inherit SIG_IGN.
    std::signal(SIGPIPE, [](int) {});

    // Also in a Wayland session this is an X11 program: only X11 shows it the keyboard's layout and the clipboard.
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
    AppDelegate *running = nullptr; // none while a start is refused
    onEndingRequests([&running] { running ? running->quit() : QCoreApplication::exit(EXIT_FAILURE); });

    // The desktop starts the program by its entry at login, and needn't do so for the saved session, too.
    for (const auto request : {&QGuiApplication::saveStateRequest, &QGuiApplication::commitDataRequest})
        QObject::connect(&application, request, &application,
                         [](QSessionManager &session) { session.setRestartHint(QSessionManager::RestartNever); });

    QStringList arguments = application.arguments().sliced(1);
    if (application.isSessionRestored()) // one that was saved before
        arguments += LoginItem::argument;
    if (arguments.contains(FirstRun::trialArgument))
        return canShowScreens() ? EXIT_SUCCESS : EXIT_FAILURE;
    const SingleInstance instance(arguments);
    if (!instance.isFirst()) {
        firstRun.dismissWatcher();
        return instance.obstacle().isEmpty() ? 0 : refuse(instance.obstacle());
    }

    // The programs that it opens begin where it is. After ./run, a person's texts would be saved among the sources.
    QDir::setCurrent(QDir::homePath());
    RealSurroundings surroundings;
    Services services(surroundings.all);
    AppDelegate delegate(services);
    running = &delegate;
    const SuddenEnd suddenEnd([&] { services.link.shutdownForAppTermination(); });
    QObject::connect(&services.quitting, &Quitting::due, &application, [&] { firstRun.dismissWatcher(); });
    QObject::connect(&instance, &SingleInstance::startedAgain, &delegate, &AppDelegate::handleSecondStart);
    QObject::connect(&application, &QGuiApplication::aboutToQuit, &delegate, &AppDelegate::terminate);
    delegate.launch(arguments);
    const Timer proven =
        surroundings.all.clock.after(proof, surroundings.all.main, [&] { firstRun.succeed(services.worker); });
    return application.exec();
}
