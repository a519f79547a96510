#include "Program.h"

#include "Persistence/UserDBManager.h"
#include "Platform/Session/ComputerIdentity.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "Voice/Speech.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QRegularExpression>

namespace {

QByteArray contentOf(const QString &path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

// Waits for the window and brings it to the front.
const QStringList activateWindow = {"search", "--sync", "--name", "^Quelbrin Keyboard$", "windowactivate", "--sync"};

} // namespace

Program::~Program() {
    kill();
    if (testing::Test::HasFailure())
        std::fputs(contentOf(console).right(8000).constData(), stderr);
}

void Program::start(const QStringList &arguments) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("XDG_DATA_HOME", folder.filePath("data"));
    environment.insert("XDG_CONFIG_HOME", folder.filePath("config"));
    environment.insert("XDG_DATA_DIRS", folder.filePath("none"));
    environment.insert("LD_LIBRARY_PATH", VIRTUAL_USB_FOLDER);
    // What the graphics drivers leave behind is nobody's fault here, and what is freed shall be so at once.
    environment.insert("ASAN_OPTIONS", "detect_leaks=0:quarantine_size_mb=1");
    process.setProcessEnvironment(environment);
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.setStandardOutputFile(console, QFile::Append);
    process.start(QCoreApplication::applicationDirPath() + "/Velmora_Desk", arguments);
}

bool Program::startAgain() {
    QProcess second;
    second.setProcessEnvironment(process.processEnvironment());
    second.start(process.program(), {});
    return second.waitForFinished() && second.exitStatus() == QProcess::NormalExit && second.exitCode() == 0;
}

void Program::kill() {
    process.kill();
    process.waitForFinished(-1);
}

bool Program::quit() {
    process.terminate();
    return process.waitForFinished() && process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0;
}

bool Program::says(const QByteArray &text) {
    return waitUntil([&] {
        const QByteArray all = contentOf(console);
        const qsizetype found = all.indexOf(text, read);
        if (found >= 0)
            read = all.indexOf('\n', found) + 1;
        return found >= 0;
    });
}

void Program::closeWindow() {
    QProcess::execute("xdotool", activateWindow);
    QProcess::execute("wmctrl", {"-c", ":ACTIVE:"});
}

void Program::enter(const QString &text) {
    QStringList keys = activateWindow;
    if (!text.isEmpty())
        keys += {"type", "--args", "1", text};
    QProcess::execute("xdotool", keys + QStringList{"key", "Return"});
}

void Program::makeProfile(const QString &name) {
    const CapturedLog quiet;
    QDir().mkpath(data);
    DBCentralManager db(data + "/VelmoraDataBase.db");
    UserDBManager(db).insertUser({.name = name, .isDefaultUser = true});
}

void Program::installSpeech() { Speech::install({"ggml-tiny-q8_0.bin", "ggml-base-q8_0.bin"}, data); }

qsizetype Program::openFiles() const {
    return QDir(QString("/proc/%1/fd").arg(process.processId())).entryList(QDir::System | QDir::Files).size();
}

qsizetype Program::threads() const {
    return QDir(QString("/proc/%1/task").arg(process.processId())).entryList(QDir::Dirs | QDir::NoDotAndDotDot).size();
}

qsizetype Program::memory() const {
    return contentOf(QString("/proc/%1/statm").arg(process.processId())).split(' ').value(1).toLongLong() * 4096;
}

QByteArray Program::tables() const {
    const CapturedLog quiet;
    DBCentralManager db(data + "/VelmoraDataBase.db");
    const auto first = [](const Row &row) { return row.bytes(0); };
    QByteArray text;
    for (const QByteArray &table : db.rows("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT IN "
                                           "('sqlite_sequence', 'OtherApplications', 'ScreenTime') ORDER BY name;",
                                           first)) {
        const auto columns = db.row("SELECT group_concat('ifnull(' || name || ', ''-'')', ' || '' | '' || ') "
                                    "FROM pragma_table_info(?);",
                                    first, table);
        for (const QByteArray &row : db.rows("SELECT " + *columns + " FROM " + table + " ORDER BY rowid;", first))
            text += table + ": " + row + '\n';
    }
    // Steps of rapid tasks get ids of their own here.
    static const QRegularExpression id("[0-9A-F-]{36}");
    return QString::fromUtf8(text).replace(id, "ID").replace(ComputerIdentity::name(), "COMPUTER").toUtf8();
}

QStringList Program::pictures() const { return QDir(data + "/qb_files").entryList(QDir::Files); }
