#include "Platform/Session/SingleInstance.h"

#include "Platform/Files/Places.h"

#include <QCryptographicHash>
#include <QDataStream>
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QLocalSocket>
#include <QStandardPaths>

namespace {

constexpr int timeout = 1000, longestHandOver = 60'000; // ms
constexpr qint64 most = 1 << 16;

QString address() {
    const QByteArray folder = QCryptographicHash::hash(Places::dataFolder().toUtf8(), QCryptographicHash::Sha1);
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/velmora-desk-" +
           folder.toHex().left(16);
}

void tellRunningOne(const QStringList &arguments) {
    QLocalSocket socket;
    socket.connectToServer(address());
    if (!socket.waitForConnected(timeout))
        return;
    QDataStream stream(&socket);
    stream << arguments;
    socket.waitForBytesWritten(timeout);
}

// Waits for the lock. `tryLock` could wait by itself, but looks ever more rarely.
bool awaitLock(QLockFile &lock) {
    for (const QDeadlineTimer end(longestHandOver); !end.hasExpired();)
        if (lock.tryLock(200))
            return true;
    return false;
}

} // namespace

SingleInstance::SingleInstance(const QStringList &arguments) : lock(address() + ".lock") {
    lock.setStaleLockTime(0); // only its owner's end frees it
    if (!lock.tryLock(0)) {
        tellRunningOne(arguments);
        if (!arguments.contains(takeOverArgument) || !obstacle().isEmpty() || !awaitLock(lock))
            return;
    }
    server.setSocketOptions(QLocalServer::UserAccessOption);
    connect(&server, &QLocalServer::newConnection, this, &SingleInstance::receive);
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
