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

QString keyOf(const QString &modelPath) {
    return Preferences::ofTheComputer + "tried/" + QFileInfo(modelPath).fileName().remove(".part");
}

// Changes with the file.
QString stateOf(const QString &modelPath) {
    const QFileInfo file(modelPath);
    return QString("%1 %2").arg(file.size()).arg(file.lastModified().toMSecsSinceEpoch());
}

// What is kept of a trial, behind the state that the file had.
constexpr auto passed = " passed", refused = " refused";

} // namespace

bool ModelTrial::isPassed(const QString &modelPath, Preferences &preferences, std::stop_token stop) {
    if (!QFile::exists(modelPath))
        return false;
    const QString key = keyOf(modelPath), state = stateOf(modelPath);
    if (preferences.value<QString>(key) == state + passed)
        return true;

    QProcess process;
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    process.start(Bundle::programIn(QCoreApplication::applicationDirPath()), {argument, modelPath});
    if (!process.waitForStarted(-1))
        return true; // the program has been moved, or there is no memory: that says nothing against the model
    while (!process.waitForFinished(moment) && process.state() != QProcess::NotRunning)
        if (stop.stop_requested())
            process.kill();
    if (stop.stop_requested())
        return false;
    const bool isLoaded = process.exitStatus() == QProcess::NormalExit && process.exitCode() == EXIT_SUCCESS;
    if (!isLoaded)
        logLine("❌ Whisper init failed");
    preferences.setValue(key, QString(state + (isLoaded ? passed : refused)));
    return isLoaded;
}

bool ModelTrial::isRefused(const QString &modelPath, const Preferences &preferences) {
    return preferences.value<QString>(keyOf(modelPath)) == stateOf(modelPath) + refused;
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
