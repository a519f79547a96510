#pragma once

#include <QProcess>
#include <QTemporaryDir>

// The program itself, as a person runs it, with folders of its own and no applications installed.
class Program {
public:
    ~Program();

    void start(const QStringList &arguments = {});
    // The person starts it once more while it runs; whether that start has ended well.
    bool startAgain();
    // As a crash would end it.
    void kill();
    // As a person ends it; whether it has ended well.
    bool quit();

    // Waits for a console line that holds `text`, after those that this has found before.
    bool says(const QByteArray &text);

    // The person types something into its window and presses the Return key.
    void enter(const QString &text);
    void closeWindow();

    // Somebody has used it before: it looks for the device without being told to. Call it before the first start.
    void makeProfile(const QString &name);

    // The models of its speech engine, which are not installed with it here. Call it before the first start.
    void installSpeech();

    // How much of something the system has lent it.
    qsizetype openFiles() const;
    qsizetype threads() const;
    qsizetype memory() const; // in bytes

    // What it has stored: all rows of all tables, but those about this computer. Ask when it has ended.
    QByteArray tables() const;
    QStringList pictures() const;

private:
    const QTemporaryDir folder;
    const QString data = folder.filePath("data/Velmora_Desk"), console = folder.filePath("console");
    QProcess process;
    qsizetype read = 0; // of the console
};
