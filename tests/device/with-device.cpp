// with-device [--id ID] [--state empty|synced|FILE] [--manual] [--start-time MS] [--write-time MS] -- PROGRAM
// [ARGUMENT...]
//
// Runs the program with the virtual device on its bus, and plays the script on standard input. A line is sent to the
// program as it stands, and lost unless that has switched the device into accessory mode: expect something first. What
// begins with a colon is a command:
//
//     :expect TEXT [SECONDS]   wait until a line from the program holds TEXT; each line counts once
//     :sleep SECONDS           or until the program has ended
//     :unplug  :plug
//     :hold  :release          take no writes, and take them again
//     :bytes FILE              send raw bytes, as for sound or a picture
//     :quit                    end the program as a user would, and wait for it
//
// A slow device takes no write for its start time after it was switched, and needs its write time for each.
//
// Standard output has every line that the program writes to the device; its console goes to standard error. FILE is
// what the device holds, and is kept up to date. The status is 0 when every :expect was met and the program ended well.

#include "device/AnsweringDevice.h"
#include "device/VirtualMouse.h"

#include <QCommandLineParser>
#include <QFile>
#include <QRegularExpression>

#include <csignal>
#include <cstdio>

#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/signalfd.h>
#include <sys/wait.h>
#include <unistd.h>

extern "C" { // which the header of glibc 2.36 leaves out
#include <sys/pidfd.h>
}

using namespace std::chrono_literals;
using SteadyClock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

namespace {

constexpr Seconds forever = -1ms;

bool complain(const QString &text) {
    std::fprintf(stderr, "with-device: %s\n", qPrintable(text));
    return false;
}

// Waits until one of these can be read; false when the time has passed without that.
bool hasNews(std::initializer_list<int> sources, Seconds time = 0s) {
    std::vector<pollfd> waiting;
    for (const int source : sources)
        waiting.push_back({.fd = source, .events = POLLIN});
    return ::poll(waiting.data(), waiting.size(), int(time / 1ms)) > 0;
}

// The program under test. It goes when this one does.
class Program {
public:
    explicit Program(const QStringList &command);

    // Ends it as a user would, if it still runs; false when it has not ended well.
    bool quit();

    // Can be read when the program has ended.
    int ending() const { return handle; }

private:
    pid_t process;
    int handle;
    std::optional<bool> endedWell;
};

Program::Program(const QStringList &command) {
    QList<QByteArray> arguments;
    for (const QString &argument : command)
        arguments += argument.toLocal8Bit();
    std::vector<char *> pointers;
    for (QByteArray &argument : arguments)
        pointers.push_back(argument.data());
    pointers.push_back(nullptr);

    process = ::fork();
    if (process == 0) {
        sigset_t none;
        sigemptyset(&none);
        sigprocmask(SIG_SETMASK, &none, nullptr);
        ::prctl(PR_SET_PDEATHSIG, SIGTERM);
        ::dup2(::open("/dev/null", O_RDONLY), STDIN_FILENO);
        ::dup2(STDERR_FILENO, STDOUT_FILENO);
        ::execvp(pointers[0], pointers.data());
        std::perror(pointers[0]);
        ::_exit(127);
    }
    handle = ::pidfd_open(process, 0);
}

bool Program::quit() {
    if (endedWell)
        return *endedWell;
    ::kill(process, SIGTERM);
    if (!hasNews({handle}, patience)) {
        complain("the program did not end when asked to");
        ::kill(process, SIGKILL);
    }
    int status;
    ::waitpid(process, &status, 0);
    endedWell = status == 0;
    if (WIFSIGNALED(status))
        complain(QString("the program was ended by signal %1").arg(WTERMSIG(status)));
    else if (status != 0)
        complain(QString("the program ended with status %1").arg(WEXITSTATUS(status)));
    return *endedWell;
}

class Script {
public:
    Script(VirtualBus &bus, VirtualDevice &device, Program &program, int signals)
        : bus(bus), device(device), program(program), signals(signals) {}

    // Plays standard input until it, the program or our own time is over; false when something in it failed.
    bool play();

private:
    bool obey(const QByteArray &line);
    bool expect(const QString &argument);
    bool sendFile(const QString &path);

    VirtualBus &bus;
    VirtualDevice &device;
    Program &program;
    const int signals; // can be read when we are to end
};

bool Script::play() {
    int input = STDIN_FILENO; // -1 once a terminal has ended it: the program then goes on
    QByteArray unread;
    while (true) {
        hasNews({input, program.ending(), signals}, forever);
        if (hasNews({signals}) || !hasNews({input}))
            return true;

        char buffer[65536];
        const ssize_t count = ::read(input, buffer, sizeof buffer);
        unread.append(buffer, std::max<ssize_t>(count, 0));
        if (count <= 0 && !unread.isEmpty())
            unread += '\n';
        for (qsizetype end; (end = unread.indexOf('\n')) >= 0; unread.remove(0, end + 1))
            if (!obey(unread.first(end)) && !::isatty(input)) // a person may mistype
                return false;
        if (count <= 0 && !::isatty(input))
            return true;
        if (count <= 0)
            input = -1;
    }
}

bool Script::obey(const QByteArray &line) {
    const QString command = QString::fromUtf8(line).section(' ', 0, 0);
    const QString argument = QString::fromUtf8(line).section(' ', 1);
    if (!line.startsWith(':'))
        device.sendLine(line);
    else if (command == ":expect")
        return expect(argument);
    else if (command == ":sleep")
        hasNews({signals, program.ending()}, Seconds(argument.toDouble()));
    else if (command == ":unplug")
        device.unplug();
    else if (command == ":plug")
        device.plug();
    else if (command == ":hold" || command == ":release")
        device.holdWrites(command == ":hold");
    else if (command == ":bytes")
        return sendFile(argument);
    else if (command == ":quit")
        return program.quit();
    else
        return complain("unknown command " + command);
    return true;
}

bool Script::expect(const QString &argument) {
    static const QRegularExpression form("^(.+?)(?: +([0-9.]+))?$");
    const QRegularExpressionMatch parts = form.match(argument);
    const QByteArray text = parts.captured(1).toUtf8();
    const Seconds limit = parts.hasCaptured(2) ? Seconds(parts.captured(2).toDouble()) : patience;
    const auto deadline = SteadyClock::now() + limit;

    for (bool isOver = false; !device.expect(text, isOver ? 0ms : 20ms);) {
        if (isOver)
            return complain("no line held " + parts.captured(1));
        isOver = SteadyClock::now() >= deadline || hasNews({signals, program.ending()});
        if (hasNews({program.ending()}))
            bus.isAtRest(); // its last lines may still be on their way
    }
    return true;
}

bool Script::sendFile(const QString &path) {
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return complain("can't read " + path);
    device.send(file.readAll());
    return true;
}

} // namespace

int main(int argc, char **argv) {
    QCommandLineParser options;
    options.addOptions({{"id", {}, "ID", "D1"},
                        {"state", {}, "STATE", "empty"},
                        {"manual", {}},
                        {"start-time", {}, "MS", "0"},
                        {"write-time", {}, "MS", "0"}});
    options.setOptionsAfterPositionalArgumentsMode(QCommandLineParser::ParseAsPositionalArguments);
    if (!options.parse(QStringList(argv, argv + argc)) || options.positionalArguments().isEmpty()) {
        std::fputs("with-device [--id ID] [--state empty|synced|FILE] [--manual] [--start-time MS] [--write-time MS] "
                   "-- PROGRAM [ARGUMENT...]\n",
                   stderr);
        return 2;
    }
    const QString state = options.value("state");
    const bool isInFile = state != "empty" && state != "synced";
    DeviceMemory memory{.isInStep = state == "synced"};
    if (isInFile)
        memory.load(state);

    sigset_t ending;
    sigemptyset(&ending);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGPIPE}) // the last two when the terminal is closed
        sigaddset(&ending, signal);
    sigprocmask(SIG_BLOCK, &ending, nullptr); // in all threads
    const int signals = ::signalfd(-1, &ending, SFD_CLOEXEC);

    VirtualBus bus;
    const VirtualMouse mouse;
    VirtualDevice silent(bus);
    AnsweringDevice answering(bus, options.value("id").toUtf8(), memory);
    VirtualDevice &device = options.isSet("manual") ? silent : answering;
    device.onLine = [](const QByteArray &line) {
        std::fwrite(line.constData(), 1, line.size(), stdout);
        std::fputc('\n', stdout);
        std::fflush(stdout);
    };
    bool isSaved = true;
    if (isInFile) // at once: the next one may read it before this one has ended
        answering.onChange = [&](const DeviceMemory &now) {
            isSaved = now.save(state) || complain("can't write " + state);
        };
    device.slowDown(options.value("start-time").toInt() * 1ms, options.value("write-time").toInt() * 1ms);
    device.plug();

    QByteArray libraries = VIRTUAL_USB_FOLDER;
    if (const QByteArray others = qgetenv("LD_LIBRARY_PATH"); !others.isEmpty())
        libraries += ':' + others;
    qputenv("LD_LIBRARY_PATH", libraries);
    Program program(options.positionalArguments());
    const bool isMet = Script(bus, device, program, signals).play();
    const bool endedWell = program.quit();
    bus.isAtRest();
    return isMet && endedWell && isSaved ? 0 : 1;
}
