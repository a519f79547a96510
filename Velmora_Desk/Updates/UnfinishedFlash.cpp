#include "Updates/UnfinishedFlash.h"

#include "State/Preferences.h"

namespace {

constexpr auto productKey = "unfinishedFlash/product", deviceKey = "unfinishedFlash/device";

}

std::optional<UpdateProduct> UnfinishedFlash::product() const {
    return fromLine<UpdateProduct>(preferences.value<QByteArray>(productKey));
}

bool UnfinishedFlash::isOf(const QString &deviceIdentity) const {
    const QString flashed = preferences.value<QString>(deviceKey);
    return flashed.isEmpty() || flashed == deviceIdentity;
}

void UnfinishedFlash::begin(const UpdateProduct &product, const QString &deviceIdentity) {
    if (!deviceIdentity.isEmpty())
        preferences.setValue(deviceKey, deviceIdentity);
    preferences.setValue(productKey, toLine(product));
}

void UnfinishedFlash::end() {
    preferences.setValue(productKey, QByteArray());
    preferences.setValue(deviceKey, QString());
}
