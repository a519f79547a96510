#pragma once

#include "scenarios/driver/Person.h"

#include <QJsonObject>
#include <QProcess>
#include <QTemporaryDir>

class AnsweringDevice;

// The program itself, as a person runs and uses it, with folders of its own and no applications installed. Whatever QML
// complains of on its console fails the test.
//
//     VirtualBus bus;
//     AnsweringDevice device(bus);
//     Program program;
//     program.startAtHome(device);
//     program.click("Plugins");
//     EXPECT_TRUE(program.sees("Coming Soon!"));
class Program : public Person {
public:
    Program();
    ~Program();

    // What the next start finds.
    QString executable;
    QProcessEnvironment environment;
    void setSettings(const QJsonObject &settings); // the person's settings.json
    // Somebody has used it before: it looks for the device without being told to. The profile holds only its name.
    void makeProfile(const QString &name);
    // The models of its speech engine, which are not installed with it here.
    void installSpeech();
    // An application with an icon, whose command opens an `OtherProgram` of that name unless another is given.
    // `opens` is a type for which it is the person's choice, such as "x-scheme-handler/https".
    void installApplication(const QString &name, const QString &command = {}, const QString &opens = {});

    void start(const QStringList &arguments = {});
    // Plugs the device in, starts, and returns when the home screen is shown. The first time, with an empty device, the
    // person makes the profile "Alice" on the way, and the device has all that a new profile holds.
    void startAtHome(AnsweringDevice &device);
    // The person starts it once more while it runs; whether that start has ended well.
    bool startAgain(const QStringList &arguments = {});
    // Waits until it has ended by itself; whether it has ended well.
    bool ends();
    // As a crash would end it.
    void kill();
    // As a person ends it; whether it has ended well.
    bool quit();

    // Waits for a console line that holds `text`, after those that this has found before.
    bool says(const QByteArray &text);
    QByteArray console() const;

    // How much of something the system has lent it.
    qsizetype openFiles() const;
    qsizetype threads() const; // without Qt's pool, which comes and goes with the work
    qsizetype memory() const;  // in bytes
    std::chrono::milliseconds processorTime() const;

    // What it has stored: all rows of all tables, but those about this computer. Ask when it has ended.
    QByteArray tables() const;
    QStringList pictures() const;
    QString dataFolder() const { return folder.filePath("data/Velmora_Desk"); }
    QString database() const { return dataFolder() + "/VelmoraDataBase.db"; }

private:
    const QTemporaryDir folder;
    QProcess process;
    qsizetype read = 0; // of the console
};
