#pragma once

#include "Base/Files.h"
#include "Platform/X11Connection.h"
#include "support/TestClock.h"

#include <QCoreApplication>
#include <QProcess>

#include <csignal>

// Another program on the desktop, with a window that holds a text field and a button. Control and N open another one
// with a letter, by and by, and Enter closes that; Control and O ask the desktop for its dialog.
class OtherProgram {
public:
    static QString file() { return QCoreApplication::applicationDirPath() + "/other-program"; }

    // By another file, `copy` is another program to those who ask for that.
    explicit OtherProgram(const QString &name, const QString &copy = file()) {
        process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        process.start(copy, {name});
        process.waitForStarted();
    }
    ~OtherProgram() {
        process.closeWriteChannel();
        process.waitForFinished();
    }

    // Waits until its window has the keyboard.
    bool comesToTheFront() const {
        const X11Connection x11;
        return waitUntil([&] { return x11.numbers(x11.frontWindow(), "_NET_WM_PID").value(0) == processId(); });
    }

    // "text", "button" or "terminal" to give it the keyboard's focus, "text, but tell of buttons" as some do,
    // "another text, but tell only what was left" as GTK 4.8 does,
    // "cell " and a number, for one in a sheet,
    // "take the terminal for a text" when asked what it is, until it is told to "know the terminal",
    // "minimize", "activate", "close", "start" as if it were busy with that and took no keys yet, "dawdle" over the
    // next key, "cut and paste late", after it has acted on the next keys, "relay" its keys through an input method
    // that mixes up those that come too fast, "drop hasty keys", "fetch by another connection", "fetch by another
    // process" or "fetch again and again" what it pastes, "keep what is copied" as its title, "correct "teh" to "the""
    // whenever it is typed, "copy " and a text, or "copy and hang": then it stops when it is asked for the text. "be
    // the input method" that GNOME uses.
    void tell(const QByteArray &order) {
        process.write(order + '\n');
        process.waitForBytesWritten();
    }

    // What stands in the text field, or in the letter.
    QString text(const QByteArray &which = "text") {
        tell("say " + which);
        while (!process.canReadLine() && process.waitForReadyRead()) {
        }
        return QString::fromUtf8(process.readLine()).chopped(1);
    }

    // It reads nothing while it is stopped, as if it were busy.
    void setStopped(bool isStopped) { kill(pid_t(processId()), isStopped ? SIGSTOP : SIGCONT); }

    bool isStopped() const { return contentOf(QString("/proc/%1/stat").arg(processId())).contains(") T "); }

    qint64 processId() const { return process.processId(); }

private:
    QProcess process;
};
