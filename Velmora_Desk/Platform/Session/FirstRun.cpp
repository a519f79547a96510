#include "Platform/Session/FirstRun.h"

#include "Base/Files.h"
#include "Base/Queue.h"
#include "Platform/Files/Bundle.h"
#include "Platform/Session/SingleInstance.h"
#include "Platform/X11Connection.h"

#include <QFile>
#include <QFileInfo>

#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace {

constexpr int longestStart = 60'000; // milliseconds, with the wait until the former version has ended

// Most Wayland sessions have an X11 display, too, and that is the one in use.
bool isDisplayThere() {
    return qEnvironmentVariableIsSet("DISPLAY") ? X11Connection().isOpen()
                                                : qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
}

// In the watching process.
[[noreturn]] void watch(const QString &bundle, pid_t program, int news, char **arguments) {
    pollfd ending{.fd = news, .events = POLLIN};
    char word;
    if (poll(&ending, 1, longestStart) == 0)
        kill(program, SIGKILL); // it hangs
    else if (read(news, &word, 1) == 1)
        _exit(EXIT_SUCCESS);
    const QByteArray failed = Bundle::versionOf(bundle).toUtf8();
    if (isDisplayThere() && Bundle::restoreFormer(bundle)) {
        const QByteArray former = QFile::encodeName(Bundle::programIn(bundle));
        std::vector<const char *> all;
        while (*arguments)
            all.push_back(*arguments++);
        // It may still run, but have been told to end.
        all.insert(all.end(),
                   {SingleInstance::takeOverArgument, FirstRun::returnArgument, failed.constData(), nullptr});
        execv(former, const_cast<char **>(all.data()));
    }
    _exit(EXIT_FAILURE);
}

} // namespace

// Qt doesn't know its program yet.
FirstRun::FirstRun(char **arguments) : bundle(QFileInfo(QFile::symLinkTarget("/proc/self/exe")).path()) {
    int ends[2];
    if (Bundle::formerOf(bundle).isEmpty() || pipe2(ends, O_CLOEXEC) != 0)
        return;
    const pid_t program = getpid();
    watcher = fork();
    if (watcher == 0) {
        close(ends[1]);
        watch(bundle, program, ends[0], arguments);
    }
    close(ends[0]);
    news = ends[1];
}

void FirstRun::succeed(Queue &worker) {
    if (watcher < 0)
        return; // a new version that has been installed since then has yet to prove itself
    dismissWatcher();
    worker.post([bundle = bundle] { Bundle::removeFormer(bundle); });
}

bool FirstRun::hasEnded(qint64 process) {
    const QByteArray state = contentOf(QString("/proc/%1/stat").arg(process));
    return state.isEmpty() || state.contains(") Z ");
}

void FirstRun::dismissWatcher() {
    if (watcher < 0)
        return;
    [[maybe_unused]] const auto written = write(news, "", 1);
    close(news);
    waitpid(std::exchange(watcher, -1), nullptr, 0);
}
