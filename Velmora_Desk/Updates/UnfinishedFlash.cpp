#include "Updates/UnfinishedFlash.h"

#include "State/Preferences.h"

namespace {

const QString key = Preferences::ofTheComputer + "unfinishedFlashes",
              asideKey = Preferences::ofTheComputer + "areFlashesAside";

struct Flash {
    UpdateProduct product;
    QString device;
    RECORD(Flash, product, device)
};

QList<Flash> read(const Preferences &preferences) {
    return fromColumn<Flash>(preferences.value<QByteArray>(key)).value_or(QList<Flash>());
}

bool write(Preferences &preferences, const QList<Flash> &flashes) {
    return preferences.setValue(key, toColumn(flashes));
}

} // namespace

std::optional<UpdateProduct> UnfinishedFlash::product() const {
    const QList<Flash> flashes = read(preferences);
    return flashes.isEmpty() ? std::nullopt : std::optional(flashes.constLast().product);
}

std::optional<QString> UnfinishedFlash::device() const {
    const QList<Flash> flashes = read(preferences);
    const QString device = flashes.value(flashes.size() - 1).device;
    return device.isEmpty() ? std::nullopt : std::optional(device);
}

void UnfinishedFlash::renew(const UpdateProduct &product) {
    QList<Flash> flashes = read(preferences);
    flashes.last().product = product;
    write(preferences, flashes);
}

bool UnfinishedFlash::begin(const UpdateProduct &product, const QString &deviceIdentity) {
    const QList<Flash> before = read(preferences);
    QList<Flash> flashes = before;
    flashes.removeIf([&](const Flash &flash) { return flash.device == deviceIdentity; });
    putAside(false);
    if (write(preferences, flashes << Flash{product, deviceIdentity}))
        return true;
    write(preferences, before);
    return false;
}

void UnfinishedFlash::end() {
    QList<Flash> flashes = read(preferences);
    flashes.removeLast();
    write(preferences, flashes);
}

bool UnfinishedFlash::endFor(const QString &deviceIdentity) {
    QList<Flash> flashes = read(preferences);
    const auto isOfIt = [&](const Flash &flash) { return flash.device.isEmpty() || flash.device == deviceIdentity; };
    if (flashes.removeIf(isOfIt) == 0)
        return false;
    write(preferences, flashes);
    return true;
}

void UnfinishedFlash::putAside(bool isAside) { preferences.setValue(asideKey, isAside); }

bool UnfinishedFlash::isAside() const { return preferences.value<bool>(asideKey); }
