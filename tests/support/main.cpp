#include "support/OwnDesktop.h"

#include "Base/Log.h"

#include <gtest/gtest.h>

#include <QGuiApplication>
#include <QTemporaryDir>

#include <sys/statvfs.h>
#include <unistd.h>

#pragma weak enterOwnDesktop // only those that need a desktop have it

namespace {

// Whatever QML complains of, and whatever is critical, fails the test that is running.
void failOnWarnings(QtMsgType type, const QMessageLogContext &context, const QString &message) {
    const bool isFromQml = message.contains(".qml") || QByteArray(context.category).startsWith("qt.qml");
    if (type == QtCriticalMsg || (type == QtWarningMsg && isFromQml))
        ADD_FAILURE() << message.toStdString();
    else
        std::fprintf(stderr, "%s\n", qUtf8Printable(message));
}

// What the program says during a test is shown only when that test fails, so that a failure isn't lost in it.
class ConsoleOnFailure : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo &) override {
        console.clear();
        Log::setSink([this](const QByteArray &line) { console = QByteArray(console + line + '\n').right(4000); });
    }

    void OnTestEnd(const testing::TestInfo &test) override {
        Log::setSink({});
        if (test.result()->Failed())
            std::fputs(console.constData(), stdout);
    }

    QByteArray console; // its end
};

// Whether files can lie in memory, and programs among them be started.
bool hasMemoryFolder(const char *path) {
    struct statvfs memory;
    return access(path, W_OK) == 0 && statvfs(path, &memory) == 0 && !(memory.f_flag & ST_NOEXEC) &&
           memory.f_bavail * memory.f_frsize > 1'000'000'000;
}

} // namespace

// Every test program: its data and settings folders are fresh, and gone when it ends. No test waits for a slow disk.
int main(int argc, char **argv) {
    if (enterOwnDesktop)
        enterOwnDesktop(argv);
    testing::InitGoogleTest(&argc, argv);
    if (hasMemoryFolder("/dev/shm"))
        qputenv("TMPDIR", "/dev/shm");
    const QTemporaryDir folder;
    qputenv("HOME", folder.path().toUtf8());
    qunsetenv("XDG_CACHE_HOME");
    qunsetenv("XDG_STATE_HOME");
    qputenv("XDG_DATA_HOME", (folder.path() + "/data").toUtf8());
    qputenv("XDG_CONFIG_HOME", (folder.path() + "/config").toUtf8());
    qputenv("GSETTINGS_BACKEND", "memory"); // the service that keeps the desktop's settings knows another folder
    qputenv("LC_ALL", "C.UTF-8"); // whatever language the person speaks
    qunsetenv("LANGUAGE");
    // Never on the developer's own desktop, whose pointer, applications and services would have a hand in the test.
    if (!qEnvironmentVariableIsSet("INSIDE_DESKTOP")) {
        qputenv("XDG_DATA_DIRS", (folder.path() + "/none").toUtf8());
        qputenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/none");
        qputenv("QT_QPA_PLATFORM", "offscreen");
        qunsetenv("DISPLAY");
    }
    QGuiApplication application(argc, argv);
    qInstallMessageHandler(failOnWarnings);
    testing::UnitTest::GetInstance()->listeners().Append(new ConsoleOnFailure);
    return RUN_ALL_TESTS();
}
