#include "Platform/Programs/Tool.h"

#include "Base/Files.h"

#include <QFile>
#include <QProcess>
#include <QScopeGuard>
#include <QStorageInfo>
#include <QSysInfo>

#include <csignal>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr auto moment = 20ms;
constexpr qint64 pieceSize = 1 << 16;
constexpr qint64 mostOutput = 16 << 20;   // many times what a tool says that does its work
constexpr qint64 roomForFiles = 16 << 20; // that the tool writes by itself

// Stays beside the tool, in its process group, and outlives this program: the end of the input is the end of that.
constexpr auto guard = R"sh(read -r _
[ ! -e leash ] || kill -KILL 0
while kill -0 "$1"; do
    [ -z "$(find output -size +16M)" ] || kill -KILL 0
    sleep 1
done)sh";

// Runs in the new process, before the tool begins; another thread may have held any lock when that was made. The output
// goes to a file, so that the tool can go on without us: first the number of its process group, which is its own. The
// lock on that file ends with the last process that can write there.
void detach(int endOfProgram) {
    setsid();
    flock(STDOUT_FILENO, LOCK_EX);
    char group[16];
    const int length = std::snprintf(group, sizeof group, "%d\n", getpid());
    if (write(STDOUT_FILENO, group, length) != length)
        _exit(1);
    group[length - 1] = '\0';

    // The guard isn't the tool's child, for which that might wait.
    const pid_t parent = _Fork();
    if (parent != 0) {
        waitpid(parent, nullptr, 0);
        return;
    }
    if (_Fork() == 0) {
        dup2(endOfProgram, STDIN_FILENO);
        close(STDOUT_FILENO);
        close(STDERR_FILENO);
        execl("/bin/sh", "sh", "-c", guard, "guard", group, nullptr);
    }
    _exit(0);
}

} // namespace

Tool::Result Tool::run(const QStringList &arguments, const std::function<void(const QString &line)> &onLine,
                       std::stop_token stop, const std::function<bool()> &isHanging) const {
    int whileWeLive[2] = {-1, -1};
    const auto end = qScopeGuard([&] {
        letGo();
        close(whileWeLive[0]);
        close(whileWeLive[1]);
    });
    QProcess process;
    const bool isJoining = isAtWork();
    if (!isJoining) {
        makeRoom();
        letGo();
        if (const QString error = stop.stop_possible() ? putOnLeash() : QString(); !error.isEmpty())
            return {.launchError = error};
        if (pipe2(whileWeLive, O_CLOEXEC) != 0)
            return {.launchError = qt_error_string()};
        process.setWorkingDirectory(workingDirectory);
        process.setProcessEnvironment(environment);
        process.setProcessChannelMode(QProcess::MergedChannels);
        process.setStandardInputFile(QProcess::nullDevice());
        process.setStandardOutputFile(outputFile(), QFile::Append); // which leaves it the room
        process.setChildProcessModifier([&] { detach(whileWeLive[0]); });
        process.start(program, arguments);
        if (!process.waitForStarted(-1))
            return {.launchError = process.errorString()};
    }

    QFile output(outputFile());
    output.open(QFile::ReadOnly | QFile::Unbuffered);
    const pid_t group = output.readLine().toInt();
    QByteArray lineBuffer;
    const auto consume = [&](const QByteArray &piece) {
        QByteArrayList lines = QByteArray(lineBuffer + piece).replace('\r', '\n').split('\n');
        lineBuffer = lines.takeLast();
        for (const QByteArray &line : lines)
            if (!line.isEmpty())
                onLine(QString::fromUtf8(line));
    };
    bool isCutShort = false;
    while (isAtWork()) {
        const QByteArray piece = output.read(pieceSize);
        consume(piece);
        isCutShort = isCutShort || stop.stop_requested() || isHanging() || output.size() > mostOutput;
        if (isCutShort && group > 0)
            kill(-group, SIGKILL);
        if (isCutShort || piece.size() < pieceSize)
            std::this_thread::sleep_for(moment);
    }
    process.waitForFinished(-1);
    if (isCutShort)
        return {};
    for (QByteArray piece; !(piece = output.read(pieceSize)).isEmpty();)
        consume(piece);
    consume("\n");
    return {.exitCode = process.exitStatus() == QProcess::NormalExit ? process.exitCode() : -1};
}

void Tool::letGo() const { QFile::remove(leashFile()); }

QString Tool::putOnLeash() const { return saveFile(leashFile(), {}); }

bool Tool::isAtWork() const {
    const int file = open(QFile::encodeName(outputFile()), O_RDONLY | O_CLOEXEC);
    const bool isLocked = file >= 0 && flock(file, LOCK_SH | LOCK_NB) != 0;
    close(file);
    return isLocked;
}

QString Tool::makeRoom() const {
    const int file = open(QFile::encodeName(outputFile()), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
    const auto end = qScopeGuard([&] { close(file); });
    if (file < 0 || ftruncate(file, 0) != 0)
        return qt_error_string();
    // Some file systems can't keep any.
    if (fallocate(file, FALLOC_FL_KEEP_SIZE, 0, mostOutput) != 0 && errno != EOPNOTSUPP)
        return qt_error_string();
    return QStorageInfo(workingDirectory).bytesAvailable() < roomForFiles ? qt_error_string(ENOSPC) : QString();
}

bool canRunX64Tools() { return QSysInfo::currentCpuArchitecture() == "x86_64"; }
