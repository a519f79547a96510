/*
 * Hashes the system's id into a UUID under a fixed namespace, or else a random id that is kept in
 * a file of the data folder.
 */
#include "Platform/Session/ComputerIdentity.h"

#include "Base/Files.h"
#include "Platform/Files/Places.h"

#include <QUuid>

#include <mutex>

namespace ComputerIdentity {
namespace {

// Another value here would give every computer a new id.
constexpr QUuid ours(0x6f1c52d0, 0x3a7e, 0x4b0b, 0x9c, 0x55, 0x21, 0x8e, 0x0d, 0x6a, 0xf4, 0x13);

QByteArray madeUpId() {
    // Without the lock, two threads could each find no file and return different ids.
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    const QString path = Places::dataFolder() + "/computer-id";
    if (const QByteArray kept = contentOf(path); !kept.isEmpty())
        return kept;
    const QByteArray id = QUuid::createUuid().toByteArray(QUuid::WithoutBraces);
    saveFile(path, id);
    return id;
}

} // namespace

QString id(const QByteArray &systemId) {
    return QUuid::createUuidV5(ours, systemId.isEmpty() ? madeUpId() : systemId)
        .toString(QUuid::WithoutBraces)
        .toUpper();
}

QString name() {
    const QString name = QSysInfo::machineHostName();
    return name.isEmpty() ? "Unknown Mac" : name;
}

} // namespace ComputerIdentity
