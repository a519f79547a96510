#include "Voice/ModelTrial.h"

#include "Base/Log.h"
#include "Platform/Files/Bundle.h"
#include "Platform/Session/Memory.h"
#include "Voice/speech-bridge/speech-bridge.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QFileInfo>
#include <QProcess>

#include <csignal>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <unistd.h>

namespace {

constexpr int moment = 50;                  // milliseconds
constexpr rlim_t longestWork = 60;          // seconds of the processor; the disk may be slow
constexpr quint64 roomForWork = 2ull << 30; // beside the model

} // namespace

bool ModelTrial::isPassed(const QString &modelPath, Preferences &preferences, std::stop_token stop) {
    const QFileInfo file(modelPath);
    if (!file.exists())
        return false;
    const QString key = Preferences::ofTheComputer + "passed/" + file.fileName().remove(".part");
    const QString state = QString("%1 %2").arg(file.size()).arg(file.lastModified().toMSecsSinceEpoch());
    if (preferences.value<QString>(key) == state)
        return true;

    QProcess process;
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    process.start(Bundle::programIn(QCoreApplication::applicationDirPath()), {argument, modelPath});
    if (!process.waitForStarted(-1))
        return false;
    while (!process.waitForFinished(moment) && process.state() != QProcess::NotRunning)
        if (stop.stop_requested())
            process.kill();
    if (process.exitStatus() != QProcess::NormalExit || process.exitCode() != EXIT_SUCCESS) {
        logLine("❌ Whisper init failed");
        return false;
    }
    preferences.setValue(key, state);
    return true;
}

void ModelTrial::run(const char *modelPath) {
    prctl(PR_SET_DUMPABLE, 0); // a crash is an answer, and no news for anybody
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    setenv("PATH", "/none", 1); // the engine would have a debugger look at its end
    const rlimit work{longestWork, longestWork};
    setrlimit(RLIMIT_CPU, &work);
    limitMemory(quint64(QFileInfo(QFile::decodeName(modelPath)).size()) + roomForWork);
    _exit(speechBridgeInitContext(modelPath) ? EXIT_SUCCESS : EXIT_FAILURE); // which frees all at once
}
