/*
 * Keeps a list of begun flashes in the preferences, under one key for chips and another for mice.
 * Each change reads the whole list, alters it and writes it back. The last entry is the current
 * flash: product, device, renew, noteDeparture and end refer to it, and the last three need it to
 * be there. The others find their entries by the device's identity.
 */
#include "Updates/UnfinishedFlash.h"

#include "State/Preferences.h"

namespace {

// One flag for both components, unlike the lists.
const QString asideKey = Preferences::ofTheComputer + "areFlashesAside";

} // namespace

UnfinishedFlash::UnfinishedFlash(Preferences &preferences, Component component)
    : preferences(preferences),
      key(Preferences::ofTheComputer + (component == Component::mouse ? "unfinishedMice" : "unfinishedFlashes")) {}

std::optional<UpdateProduct> UnfinishedFlash::product() const {
    const QList<Flash> flashes = read();
    return flashes.isEmpty() ? std::nullopt : std::optional(flashes.constLast().product);
}

std::optional<QString> UnfinishedFlash::device() const {
    const QList<Flash> flashes = read();
    // On an empty list the index is -1, for which value returns a blank entry, and so no device.
    const QString device = flashes.value(flashes.size() - 1).device;
    return device.isEmpty() ? std::nullopt : std::optional(device);
}

bool UnfinishedFlash::isOf(const QString &deviceIdentity) const {
    return std::ranges::count(read(), deviceIdentity, &Flash::device) > 0;
}

void UnfinishedFlash::renew(const UpdateProduct &product) {
    QList<Flash> flashes = read();
    flashes.last().product = product;
    write(flashes);
}

bool UnfinishedFlash::begin(const UpdateProduct &product, const QString &deviceIdentity, int place) {
    const QList<Flash> before = read();
    QList<Flash> flashes = before;
    // A device has one entry at most. Beginning again moves it to the end, where it is the current
    // one.
    flashes.removeIf([&](const Flash &flash) { return flash.device == deviceIdentity; });
    if (write(flashes << Flash{product, deviceIdentity, place}))
        return true;
    // Puts the earlier list back, so that a flash that must not begin isn't remembered.
    write(before);
    return false;
}

void UnfinishedFlash::noteDeparture() {
    if (isAside())
        putAside(false);
    QList<Flash> flashes = read();
    if (std::exchange(flashes.last().place, 0))
        write(flashes);
}

void UnfinishedFlash::end() {
    QList<Flash> flashes = read();
    flashes.removeLast();
    write(flashes);
}

bool UnfinishedFlash::endFor(const QString &deviceIdentity, int place) {
    QList<Flash> flashes = read();
    const auto isDone = [&](const Flash &flash) {
        // An entry with place 5 stays while the device is still at 5, as it has yet to restart.
        // Seen at 7, or once noteDeparture has set the place to 0, it is done.
        return (flash.device.isEmpty() || flash.device == deviceIdentity) && (!flash.place || flash.place != place);
    };
    if (flashes.removeIf(isDone) == 0)
        return false;
    write(flashes);
    return true;
}

void UnfinishedFlash::rename(const QString &deviceIdentity, const QString &newIdentity) {
    QList<Flash> flashes = read();
    const auto renamed = std::ranges::find(flashes, deviceIdentity, &Flash::device);
    if (renamed == flashes.end())
        return;
    renamed->device = newIdentity;
    write(flashes);
}

void UnfinishedFlash::putAside(bool isAside) { preferences.setValue(asideKey, isAside); }

bool UnfinishedFlash::isAside() const { return preferences.value<bool>(asideKey); }

QList<UnfinishedFlash::Flash> UnfinishedFlash::read() const {
    // What can't be read counts as no unfinished flash.
    return fromColumn<Flash>(preferences.value<QByteArray>(key)).value_or(QList<Flash>());
}

bool UnfinishedFlash::write(const QList<Flash> &flashes) { return preferences.setValue(key, toColumn(flashes)); }
