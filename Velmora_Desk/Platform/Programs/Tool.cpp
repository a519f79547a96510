#include "Platform/Programs/Tool.h"

#include "Base/Files.h"

#include <QFile>
#include <QProcess>
#include <QSysInfo>

#include <csignal>
#include <fcntl.h>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr auto moment = 20ms;
constexpr off_t roomForOutput = 4 << 20; // bytes

// Runs in the new process, before the tool begins. The output goes to a file, so that the tool can go on without us; a
// full disk must not end it at its next line. The lock on that file ends with the last process that can write there.
void detach() {
    setsid();
    fallocate(STDOUT_FILENO, FALLOC_FL_KEEP_SIZE, 0, roomForOutput);
    flock(STDOUT_FILENO, LOCK_EX);
}

} // namespace

Tool::Result Tool::run(const QStringList &arguments, const std::function<void(const QString &line)> &onLine,
                       std::stop_token stop) const {
    QProcess process;
    const bool isJoining = isAtWork();
    if (!isJoining) {
        QFile::remove(groupFile()); // of the run before, whose number may be another program's by now
        process.setWorkingDirectory(workingDirectory);
        process.setProcessEnvironment(environment);
        process.setProcessChannelMode(QProcess::MergedChannels);
        process.setStandardInputFile(QProcess::nullDevice());
        process.setStandardOutputFile(outputFile());
        process.setChildProcessModifier(detach);
        process.start(program, arguments);
        if (!process.waitForStarted(-1))
            return {.launchError = process.errorString()};
        saveFile(groupFile(), QByteArray::number(process.processId()));
    }

    QFile output(outputFile());
    output.open(QFile::ReadOnly | QFile::Unbuffered);
    QByteArray lineBuffer;
    const auto consumeOutput = [&](const QByteArray &end = {}) {
        QByteArrayList lines = QByteArray(lineBuffer + output.readAll() + end).replace('\r', '\n').split('\n');
        lineBuffer = lines.takeLast();
        for (const QByteArray &line : lines)
            if (!line.isEmpty())
                onLine(QString::fromUtf8(line));
    };
    const pid_t group = isJoining ? contentOf(groupFile()).toInt() : pid_t(process.processId());
    const std::stop_callback end(stop, [group] {
        if (group > 0)
            kill(-group, SIGKILL);
    });
    for (; isAtWork(); std::this_thread::sleep_for(moment))
        consumeOutput();
    consumeOutput("\n");
    if (isJoining)
        return {.exitCode = 0};
    process.waitForFinished(-1);
    return {.exitCode = process.exitStatus() == QProcess::NormalExit ? process.exitCode() : -1};
}

bool Tool::isAtWork() const {
    const int file = open(QFile::encodeName(outputFile()), O_RDONLY | O_CLOEXEC);
    const bool isLocked = file >= 0 && flock(file, LOCK_SH | LOCK_NB) != 0;
    close(file);
    return isLocked;
}

bool canRunX64Tools() { return QSysInfo::currentCpuArchitecture() == "x86_64"; }
