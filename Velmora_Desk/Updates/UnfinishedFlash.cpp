#include "Updates/UnfinishedFlash.h"

#include "State/Preferences.h"

namespace {

const QString key = Preferences::ofTheComputer + "unfinishedFlashes";

struct Flash {
    UpdateProduct product;
    QString device;
    RECORD(Flash, product, device)
};

QList<Flash> read(const Preferences &preferences) {
    return fromColumn<Flash>(preferences.value<QByteArray>(key)).value_or(QList<Flash>());
}

void write(Preferences &preferences, const QList<Flash> &flashes) { preferences.setValue(key, toColumn(flashes)); }

} // namespace

std::optional<UpdateProduct> UnfinishedFlash::product() const {
    const QList<Flash> flashes = read(preferences);
    return flashes.isEmpty() ? std::nullopt : std::optional(flashes.constLast().product);
}

void UnfinishedFlash::renew(const UpdateProduct &product) {
    QList<Flash> flashes = read(preferences);
    flashes.last().product = product;
    write(preferences, flashes);
}

void UnfinishedFlash::begin(const UpdateProduct &product, const QString &deviceIdentity) {
    QList<Flash> flashes = read(preferences);
    if (deviceIdentity.isEmpty() && this->product() == product)
        return;
    flashes.removeIf([&](const Flash &flash) { return flash.device == deviceIdentity; });
    write(preferences, flashes << Flash{product, deviceIdentity});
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
