/*
 * Runs the real executable as a child process with folders of its own, and gives tests ways to
 * prepare, steer and inspect it. Profiles, settings and applications are written to the temporary
 * folder before start() passes on the environment. All output goes to one console file, in which
 * says() searches forward from a shared mark, while the database and /proc are read directly. The
 * destructor ends the process and turns QML messages into failures.
 */
#include "Program.h"

#include "device/AnsweringDevice.h"
#include "Persistence/UserDBManager.h"
#include "Platform/Session/ComputerIdentity.h"
#include "support/CapturedLog.h"
#include "support/TestFiles.h"
#include "Voice/Speech.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QImage>
#include <QJsonDocument>
#include <QRegularExpression>

namespace {

// startAtHome() waits for this many messages. If a new profile brings fewer, the wait fails; if it
// brings more, it ends too early.
constexpr int messagesOfANewProfile = 15;

// The patience is in seconds and the wait in milliseconds. A process that has already ended is
// judged at once; a crash or an exit code other than 0 counts as a failure.
bool endsWell(QProcess &process) {
    return (process.state() == QProcess::NotRunning || process.waitForFinished(int(patience.count() * 1000))) &&
           process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0;
}

} // namespace

Program::Program()
    : executable(QCoreApplication::applicationDirPath() + "/Velmora_Desk"),
      environment(QProcessEnvironment::systemEnvironment()) {
    environment.insert("XDG_DATA_HOME", folder.filePath("data"));
    environment.insert("XDG_CONFIG_HOME", folder.filePath("config"));
    // Nothing creates this folder, so the applications of the computer stay out of sight and only
    // those from installApplication() are found.
    environment.insert("XDG_DATA_DIRS", folder.filePath("none"));
    environment.insert("LD_LIBRARY_PATH", VIRTUAL_USB_FOLDER);
    // Qt then offers its accessibility interface even if no screen reader is running.
    environment.insert("QT_LINUX_ACCESSIBILITY_ALWAYS_ON", "1");
    // What the graphics drivers leave behind is nobody's fault here, and what is freed shall be so at once.
    environment.insert("ASAN_OPTIONS", "detect_leaks=0:quarantine_size_mb=1");
}

// The process is ended first, so the console is complete. The failures added here count for the
// tail printed below as well.
Program::~Program() {
    kill();
    const QByteArray story = console();
    for (const QByteArray &line : story.split('\n'))
        if (line.contains(".qml") || line.startsWith("qt.qml"))
            ADD_FAILURE() << line.constData();
    if (testing::Test::HasFailure())
        std::fputs(story.right(16000).constData(), stderr);
}

void Program::setSettings(const QJsonObject &settings) {
    writeFile(folder.filePath("config/Velmora_Desk/settings.json"), QJsonDocument(settings).toJson());
}

// Writes to the database from the test's own process, ahead of the start. As the file then exists,
// startAtHome() doesn't expect the "Start" button.
void Program::makeProfile(const QString &name) {
    const CapturedLog quiet;
    QDir().mkpath(dataFolder());
    DBCentralManager db(database());
    UserDBManager(db).insertUser({.name = name, .isDefaultUser = true});
}

void Program::installSpeech() { Speech::install({"ggml-tiny-q8_0.bin", "ggml-base-q8_0.bin"}, dataFolder()); }

// The name without spaces becomes the file name, and the icon lies beside the entry. Without a
// command the entry starts the other-program that lies next to the tests.
void Program::installApplication(const QString &name, const QString &command, const QString &opens) {
    const QString entry = folder.filePath("data/applications/" + QString(name).remove(' '));
    const QString otherProgram =
        QString(R"("%1/other-program" "%2" alone)").arg(QCoreApplication::applicationDirPath(), name);
    writeFile(entry + ".desktop",
              QString("[Desktop Entry]\nType=Application\nName=%1\nStartupWMClass=%1\nExec=%2\nIcon=%3\n")
                  .arg(name, command.isEmpty() ? otherProgram : command, entry + ".png")
                  .toUtf8());
    // Only the file name goes into the list, for example text/calendar=Almanac.desktop.
    if (!opens.isEmpty())
        writeFile(
            folder.filePath("config/mimeapps.list"),
            contentOf(folder.filePath("config/mimeapps.list")) +
                QString("[Default Applications]\n%1=%2.desktop\n").arg(opens, QFileInfo(entry).fileName()).toUtf8());
    QImage icon(128, 128, QImage::Format_RGB32);
    // The fixed seed gives a name the same colour in each run.
    icon.fill(QColor::fromHsv(int(qHash(name, 0) % 360), 180, 220));
    icon.save(entry + ".png");
}

void Program::start(const QStringList &arguments) {
    process.setProcessEnvironment(environment);
    process.setProcessChannelMode(QProcess::MergedChannels);
    // Appending keeps the text of earlier runs, and with it the place up to which says() has read.
    process.setStandardOutputFile(folder.filePath("console"), QFile::Append);
    process.start(executable, arguments);
    EXPECT_TRUE(process.waitForStarted());
}

void Program::startAtHome(AnsweringDevice &device) {
    // Both are asked before plugging and starting, since the program creates the database and
    // fills the device's memory. On a restart both are false, and only the home screen is awaited.
    const bool isFirstStart = !QFile::exists(database());
    const bool isDeviceNew = device.memory().isEmpty();
    device.plug();
    start();
    if (isFirstStart)
        click("Start");
    if (isDeviceNew) {
        type("Your Name", "Alice");
        click("Continue");
        EXPECT_TRUE(eventually([&] { return device.memory().messages.size() >= messagesOfANewProfile; }));
    }
    EXPECT_TRUE(sees("Home Screen"));
}

// Takes program and environment from the first process, so start() has to come before. True means
// that the second process has ended by itself with code 0.
bool Program::startAgain(const QStringList &arguments) {
    QProcess second;
    second.setProcessEnvironment(process.processEnvironment());
    second.start(process.program(), arguments);
    return second.waitForStarted() && endsWell(second);
}

void Program::kill() {
    // Waits without a limit, so that no process still uses the folder when it is deleted.
    process.kill();
    process.waitForFinished(-1);
}

bool Program::quit() {
    process.terminate();
    return ends();
}

bool Program::ends() { return endsWell(process); }

// A find moves the mark behind the newline that follows, so calls match in the order of the output
// and the same line isn't found twice. A miss leaves the mark where it was.
bool Program::says(const QByteArray &text) {
    return eventually([&] {
        const QByteArray all = console();
        const qsizetype found = all.indexOf(text, read);
        if (found >= 0)
            read = all.indexOf('\n', found) + 1;
        return found >= 0;
    });
}

QByteArray Program::console() const { return contentOf(folder.filePath("console")); }

qsizetype Program::openFiles() const {
    // Sockets and pipes appear here as links that lead nowhere, which QDir lists only with System.
    return QDir(QString("/proc/%1/fd").arg(process.processId())).entryList(QDir::System | QDir::Files).size();
}

// Threads of Qt's pool come and go with the work, so they are left out to keep the number steady.
qsizetype Program::threads() const {
    const QDir threads(QString("/proc/%1/task").arg(process.processId()));
    return std::ranges::count_if(threads.entryList(QDir::Dirs | QDir::NoDotAndDotDot), [&](const QString &thread) {
        return contentOf(threads.filePath(thread + "/comm")) != "Thread (pooled)\n";
    });
}

// The second field is the resident memory in pages, taken as 4096 bytes each. A process that is
// gone gives 0.
qsizetype Program::memory() const {
    return contentOf(QString("/proc/%1/statm").arg(process.processId())).split(' ').value(1).toLongLong() * 4096;
}

// Counted from 0, fields 13 and 14 are the time in user and in kernel mode, in ticks taken as 10
// ms: 30 and 12 make 420 ms. Splitting at spaces works because the executable's name has none.
std::chrono::milliseconds Program::processorTime() const {
    const QList<QByteArray> fields = contentOf(QString("/proc/%1/stat").arg(process.processId())).split(' ');
    return std::chrono::milliseconds(10 * (fields.value(13).toLongLong() + fields.value(14).toLongLong()));
}

// Gives the database as text, one line for each row, in a form that can be compared between runs
// and computers.
QByteArray Program::tables() const {
    const CapturedLog quiet;
    DBCentralManager db(database());
    const auto first = [](const Row &row) { return row.bytes(0); };
    QByteArray text;
    for (const QByteArray &table : db.rows(
             "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT IN "
             "('sqlite_sequence', 'OtherApplications', 'FormerApplications', 'ScreenTime', 'Unsent') ORDER BY name;",
             first)) {
        // Builds the expression for a whole row: columns a and b give ifnull(a, '-') || ' | ' ||
        // ifnull(b, '-'). Without ifnull a single NULL would make the whole row NULL.
        const auto columns = db.row("SELECT group_concat('ifnull(' || name || ', ''-'')', ' || '' | '' || ') "
                                    "FROM pragma_table_info(?);",
                                    first, table);
        for (const QByteArray &row : db.rows("SELECT " + *columns + " FROM " + table + " ORDER BY rowid;", first))
            text += table + ": " + row + '\n';
    }
    // Steps of rapid tasks get ids of their own here.
    static const QRegularExpression id("[0-9A-F-]{36}");
    // Ids and the computer's name differ from run to run or place to place, so fixed words stand
    // for them.
    return QString::fromUtf8(text).replace(id, "ID").replace(ComputerIdentity::name(), "COMPUTER").toUtf8();
}

QStringList Program::pictures() const { return QDir(dataFolder() + "/qb_files").entryList(QDir::Files); }
