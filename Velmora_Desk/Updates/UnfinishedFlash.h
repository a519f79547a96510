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
    // This is to be had in place of it by now.
    void renew(const UpdateProduct &product);

    // False when it could not be stored: the flash must not begin then.
    bool begin(const UpdateProduct &product, const QString &deviceIdentity);
    // The last one that was begun has succeeded.
    void end();
    // This device works. If a flashed one never said who it is, it may be any. Whether there was such a flash.
    bool endFor(const QString &deviceIdentity);

    // The person is not to hear of it now: the device has yet to leave for its loader, or they have had enough of it.
    void putAside(bool isAside = true);
    bool isAside() const;

private:
    struct Flash {
        UpdateProduct product;
        QString device;
        RECORD(Flash, product, device)
    };

    QList<Flash> read() const;
    bool write(const QList<Flash> &flashes);

    Preferences &preferences;
    const QString key;
};
