#pragma once

#include "Updates/Offer/PendingUpdates.h"

class Preferences;

// Remembers, over restarts, that the flash of a chip, or of a mouse, has begun and hasn't succeeded yet: until then the
// device may not work. There may be several such devices. Usable from any thread.
class UnfinishedFlash {
public:
    explicit UnfinishedFlash(Preferences &preferences, Component component = Component::rockchip);

    // What it is to be flashed with, the last one that was begun; none when no flash is unfinished.
    std::optional<UpdateProduct> product() const;
    // Whose chip that is; none if it never said.
    std::optional<QString> device() const;
    bool isOf(const QString &deviceIdentity) const;
    // This is to be had in place of it by now.
    void renew(const UpdateProduct &product);

    // `place` is where the device sits on the bus, by `USBDeviceInfo::id`, until it restarts for the flash; 0 if it
    // isn't connected. False when it could not be stored: the flash must not begin then.
    bool begin(const UpdateProduct &product, const QString &deviceIdentity, int place = 0);
    // The device of the last one has left for its loader. Until then, a flash that has failed is nothing to warn of.
    void noteDeparture();
    // The last one that was begun has succeeded.
    void end();
    // This device works. If a flashed one never said who it is, it may be any. One that has yet to restart isn't done.
    // Whether a flash has ended with that.
    bool endFor(const QString &deviceIdentity, int place = 0);
    // The flash has taken the device's number.
    void rename(const QString &deviceIdentity, const QString &newIdentity);

    // The person is not to hear of it now: the device has yet to leave for its loader, or they have had enough of it.
    void putAside(bool isAside = true);
    bool isAside() const;

private:
    struct Flash {
        UpdateProduct product;
        QString device;
        qint64 place = 0;
        RECORD(Flash, product, device, OR_DEFAULT(place))
    };

    QList<Flash> read() const;
    bool write(const QList<Flash> &flashes);

    Preferences &preferences;
    const QString key;
};
