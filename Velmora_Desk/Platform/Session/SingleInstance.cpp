#include "Platform/Session/SingleInstance.h"

#include "Base/Log.h"
#include "Platform/Files/Places.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDataStream>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QFileInfo>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QTimer>

namespace {

constexpr int timeout = 1000, longestSilence = 60'000; // ms
constexpr qint64 most = 1 << 16;

QString address() {
    const QByteArray folder = QCryptographicHash::hash(Places::dataFolder().toUtf8(), QCryptographicHash::Sha1);
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/velmora-desk-" +
           folder.toHex().left(16);
}

bool tellRunningOne(const QStringList &arguments) {
    QLocalSocket socket;
    socket.connectToServer(address());
    if (!socket.waitForConnected(timeout))
        return false;
    QDataStream stream(&socket);
    stream << arguments;
    return socket.waitForBytesWritten(timeout);
}

} // namespace

SingleInstance::SingleInstance(const QStringList &arguments) : lock(address() + ".lock") {
    lock.setStaleLockTime(0); // only its owner's end frees it
    const bool isTakingOver = arguments.contains(takeOverArgument);
    const QDeadlineTimer end(longestSilence);
    qint64 running = 0, awaited = 0, told = 0; // the processes: another start may be first when the one that ran ends
    for (QString host, program; !lock.tryLock(0);) {
        lock.getLockInfo(&running, &host, &program);
        if (isTakingOver && std::exchange(awaited, running) != running)
            logLine("Waiting for the Velmora Desk that runs already (process ", running,
                    ") to quit. If it is updating the device, that takes some minutes.");
        if (running != told && tellRunningOne(arguments)) // one that is just starting or ending doesn't listen
            told = running;
        if (!obstacle().isEmpty() || (!isTakingOver && (told != 0 || end.hasExpired())))
            return;
        QEventLoop pause; // which a request to end this start ends with an error
        QTimer::singleShot(50, &pause, &QEventLoop::quit);
        if (pause.exec() != 0)
            return;
    }
    server.setSocketOptions(QLocalServer::UserAccessOption);
    connect(&server, &QLocalServer::newConnection, this, &SingleInstance::receive);
    connect(qApp, &QCoreApplication::aboutToQuit, &server, &QLocalServer::close);
    server.listen(address()); // takes the place of what one that crashed has left
}

QString SingleInstance::obstacle() const {
    if (lock.isLocked() || lock.error() == QLockFile::LockFailedError)
        return {};
    return "Velmora Desk can't start: the folder " + QFileInfo(lock.fileName()).path() + " is full or read-only.";
}

void SingleInstance::receive() {
    while (QLocalSocket *socket = server.nextPendingConnection()) {
        connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
        connect(socket, &QLocalSocket::readyRead, this, [this, socket] {
            QDataStream stream(socket);
            QStringList arguments;
            stream.startTransaction();
            stream >> arguments;
            if (stream.commitTransaction())
                Q_EMIT startedAgain(arguments);
            else if (socket->bytesAvailable() > most)
                socket->abort();
        });
    }
}
