#include "Platform/Devices/DeviceAccess.h"

#include "Base/Files.h"

#include <QDir>

#include <unistd.h>

namespace DeviceAccess {
namespace {

bool covers(const QByteArray &rule, Identity device) {
    const auto names = [&](const char *attribute, quint16 id) {
        return rule.contains(QString::asprintf("{%s}==\"%04x\"", attribute, id).toLatin1());
    };
    return !rule.startsWith('#') && names("idVendor", device.vendor) &&
           (!rule.contains("{idProduct}") || names("idProduct", device.product)) &&
           (rule.contains("uaccess") || rule.contains("MODE"));
}

} // namespace

bool isGranted(Identity device) {
    return geteuid() == 0 || qEnvironmentVariableIsSet("VIRTUAL_USB_BUS") ||
           hasRule(device,
                   {"/etc/udev/rules.d", "/run/udev/rules.d", "/usr/local/lib/udev/rules.d", "/usr/lib/udev/rules.d"});
}

bool hasRule(Identity device, const QStringList &folders) {
    for (const QString &folder : folders)
        for (const QFileInfo &rules : QDir(folder).entryInfoList({"*.rules"}, QDir::Files)) {
            for (const QByteArray &rule : contentOf(rules.filePath()).split('\n'))
                if (covers(rule.trimmed(), device))
                    return true;
        }
    return false;
}

} // namespace DeviceAccess
