#include "Platform/Programs/Tool.h"

#include "Base/Files.h"
#include "Platform/Programs/ProcessGroup.h"

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QScopeGuard>
#include <QStorageInfo>
#include <QSysInfo>

#include <csignal>
#include <fcntl.h>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr auto moment = 20ms;
constexpr qint64 pieceSize = 1 << 16;
constexpr qint64 keptOutput = 16 << 20;   // its end: many times what a tool says that does its work
constexpr qint64 groupLine = 4096;        // the first block has the line for whoever must end the tool
constexpr qint64 roomForFiles = 16 << 20; // that the tool writes by itself

// Stays beside the tool, in its process group, and outlives this program: that has ended when the input does. From then
// on it lets go of old output. It holds the file itself: who comes next may have deleted the folder.
constexpr auto guardScript = R"sh(exec 3<output
read -r _
[ ! -e leash ] || kill -KILL 0
until flock -ns 3; do
    fallocate -po 4096 -l $(($(stat -c %s output) - 16781312)) output
    sleep 1
done)sh";

} // namespace

Tool::Result Tool::run(const QStringList &arguments, const std::function<void(const QString &line)> &onLine,
                       std::stop_token stop, const std::function<bool()> &isHanging) const {
    QProcess guard, process;
    const auto end = qScopeGuard([&] {
        letGo();
        guard.kill();
        guard.waitForFinished(-1);
    });
    if (!isAtWork())
        if (const QString error = start(guard, process, arguments, stop.stop_possible()); !error.isEmpty())
            return {.launchError = error};

    QFile output(outputFile());
    output.open(QFile::ReadWrite | QFile::Unbuffered);
    const pid_t group = output.readLine().toInt();
    QByteArray lineBuffer;
    const auto consume = [&](const QByteArray &piece) {
        QByteArrayList lines = QByteArray(lineBuffer + piece).replace('\r', '\n').split('\n');
        lineBuffer = lines.takeLast().right(pieceSize);
        for (const QByteArray &line : lines)
            if (!line.isEmpty())
                onLine(QString::fromUtf8(line));
    };
    bool isCutShort = false;
    for (bool isRunning = true, hasMore = true; isRunning || hasMore;) {
        isRunning = isAtWork();
        const qint64 old = output.size() - keptOutput;
        output.seek(std::max(output.pos(), old));
        fallocate(output.handle(), FALLOC_FL_PUNCH_HOLE | FALLOC_FL_KEEP_SIZE, groupLine, old - groupLine);
        const QByteArray piece = output.read(pieceSize);
        consume(piece);
        hasMore = piece.size() == pieceSize;
        if (!isRunning)
            continue;
        isCutShort = isCutShort || stop.stop_requested() || isHanging();
        if (isCutShort && group > 0)
            kill(-group, SIGKILL);
        if (isCutShort || !hasMore)
            std::this_thread::sleep_for(moment);
    }
    consume("\n");
    process.waitForFinished(-1);
    return {.exitCode = isCutShort || process.exitStatus() != QProcess::NormalExit ? -1 : process.exitCode()};
}

QString Tool::start(QProcess &guard, QProcess &process, const QStringList &arguments, bool isOnLeash) const {
    makeRoom();
    letGo();
    if (const QString error = isOnLeash ? putOnLeash() : QString(); !error.isEmpty())
        return error;
    guard.setWorkingDirectory(workingDirectory);
    guard.setStandardOutputFile(QProcess::nullDevice());
    guard.setStandardErrorFile(QProcess::nullDevice());
    guard.setChildProcessModifier([] { setpgid(0, 0); });
    guard.start("/bin/sh", {"-c", guardScript});
    if (!guard.waitForStarted(-1))
        return guard.errorString();

    // The output goes to a file, so that the tool can go on without us. Its first line is for whoever has to end that.
    const pid_t group = pid_t(guard.processId());
    QFile output(outputFile());
    if (!output.open(QFile::Append) || output.write(QByteArray::number(group) + '\n') < 0 || !output.flush())
        return output.errorString();
    process.setWorkingDirectory(workingDirectory);
    process.setProcessEnvironment(environment);
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.setStandardInputFile(QProcess::nullDevice());
    process.setStandardOutputFile(outputFile(), QFile::Append);
    // The lock ends with the last process that can write there. Here is next to no stack for more than such calls.
    process.setChildProcessModifier([group] {
        if (setpgid(0, group) != 0 || flock(STDOUT_FILENO, LOCK_EX) != 0)
            _exit(1);
    });
    process.start(program, arguments);
    return process.waitForStarted(-1) ? QString() : process.errorString();
}

void Tool::letGo() const { QFile::remove(leashFile()); }

QString Tool::putOnLeash() const { return saveFile(leashFile(), {}); }

bool Tool::isAtWork() const {
    const int file = open(QFile::encodeName(outputFile()), O_RDONLY | O_CLOEXEC);
    const bool isLocked = file >= 0 && flock(file, LOCK_SH | LOCK_NB) != 0;
    flock(file, LOCK_UN); // a tool that is starting in this moment has inherited it, and would wait for itself for ever
    close(file);
    return isLocked;
}

bool Tool::hasOpen(const QString &folder) const {
    QFile output(outputFile());
    output.open(QFile::ReadOnly);
    const auto holdsOne = [&](qint64 process) {
        const QDir files(QString("/proc/%1/fd").arg(process));
        return std::ranges::any_of(files.entryInfoList(QDir::Files | QDir::System), [&](const QFileInfo &file) {
            const QString path = file.symLinkTarget();
            return path.startsWith(folder) && QFile::exists(path);
        });
    };
    return std::ranges::any_of(processesIn(output.readLine().toInt()), holdsOne);
}

QString Tool::makeRoom() const {
    const int file = open(QFile::encodeName(outputFile()), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
    const auto end = qScopeGuard([&] { close(file); });
    if (file < 0 || ftruncate(file, 0) != 0)
        return qt_error_string();
    // Some file systems can't keep any.
    if (fallocate(file, FALLOC_FL_KEEP_SIZE, 0, keptOutput) != 0 && errno != EOPNOTSUPP)
        return qt_error_string();
    return QStorageInfo(workingDirectory).bytesAvailable() < roomForFiles ? qt_error_string(ENOSPC) : QString();
}

bool canRunX64Tools() { return QSysInfo::currentCpuArchitecture() == "x86_64"; }
