#pragma once

#include <QString>
#include <QSysInfo>

// Who this computer is to the device. Usable from any thread.
namespace ComputerIdentity {

// The same at every start, and of no use to recognise the computer anywhere else. Where the system has no id of its
// own, one is made up and kept.
QString id(const QByteArray &systemId = QSysInfo::machineUniqueId());

// "Unknown Mac" when it has none.
QString name();

} // namespace ComputerIdentity
