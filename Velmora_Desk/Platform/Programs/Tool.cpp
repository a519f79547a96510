#include "Platform/Programs/Tool.h"

#include <QProcess>
#include <QSysInfo>

#include <csignal>
#include <unistd.h>

Tool::Result Tool::run(const QStringList &arguments, const std::function<void(const QString &line)> &onLine,
                       std::stop_token stop) const {
    QProcess process;
    process.setWorkingDirectory(workingDirectory);
    process.setProcessEnvironment(environment);
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.setStandardInputFile(QProcess::nullDevice());
    process.setChildProcessModifier([] {
        setsid();
        signal(SIGPIPE, SIG_IGN); // it goes on, should this program crash
    });
    process.start(program, arguments);
    if (!process.waitForStarted(-1))
        return {.launchError = process.errorString()};

    QByteArray lineBuffer;
    const auto consumeOutput = [&](QByteArray output) {
        QByteArrayList lines = QByteArray(lineBuffer + output.replace('\r', '\n')).split('\n');
        lineBuffer = lines.takeLast();
        for (const QByteArray &line : lines)
            if (!line.isEmpty())
                onLine(QString::fromUtf8(line));
    };
    const std::stop_callback end(stop, [group = pid_t(process.processId())] { kill(-group, SIGKILL); });
    while (process.waitForReadyRead(-1))
        consumeOutput(process.readAll());
    process.waitForFinished(-1);
    consumeOutput(process.readAll() + '\n');
    return {.exitCode = process.exitStatus() == QProcess::NormalExit ? process.exitCode() : -1};
}

bool canRunX64Tools() { return QSysInfo::currentCpuArchitecture() == "x86_64"; }
