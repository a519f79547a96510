#pragma once

#include <QLocalServer>
#include <QLockFile>
#include <QStringList>

// Lets the program run once for each data folder. Main thread only.
class SingleInstance : public QObject {
    Q_OBJECT

public:
    // Either argument ends the program that runs already. With the second, this start then takes its place.
    static constexpr auto quitArgument = "--quit", takeOverArgument = "--take-over";

    // `arguments` is what this start was asked for; a program that runs already gets it.
    explicit SingleInstance(const QStringList &arguments);

    // False when another one runs; it has been told of this start.
    bool isFirst() const { return lock.isLocked(); }
    // Why it can't be told whether another one runs, in words for the person; empty when it can.
    QString obstacle() const;

Q_SIGNALS:
    // The program was started again.
    void startedAgain(const QStringList &arguments);

private:
    void receive();

    QLockFile lock;
    QLocalServer server;
};
