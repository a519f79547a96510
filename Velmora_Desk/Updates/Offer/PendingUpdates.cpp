#include "Updates/Offer/PendingUpdates.h"

#include "Base/Log.h"
#include "Updates/Offer/Versions.h"

#include <QHash>
#include <QMap>

#include <algorithm>

namespace {

constexpr auto name = "#####-----ForceUpdateDialogView----";

std::optional<UpdateProduct> findProduct(const QString &key, const QList<UpdateProduct> &products) {
    const auto found = std::ranges::find_if(products, [&](const UpdateProduct &product) {
        return product.platform.compare(key, Qt::CaseInsensitive) == 0;
    });
    return found == products.end() ? std::nullopt : std::optional(*found);
}

int platformRank(const UpdateProduct &product) { return int(componentOf(product.platform)); }

bool isForChip(const UpdateProduct &product) { return product.platform.startsWith("soc", Qt::CaseInsensitive); }

// There is one of it for each family of chips.
bool isForEitherChip(const UpdateProduct &product) {
    return isForChip(product) || componentOf(product.platform) == Component::deviceApp;
}

} // namespace

Component componentOf(const QString &platform) {
    using enum Component;
    static const QHash<QString, Component> components = {
        {"mac", program}, {"mouse", mouse}, {"soc", rockchip}, {"soc_mt", mediaTek}};
    const QString key = platform.toLower();
    return components.value(key, key.startsWith("android") ? deviceApp : unknown);
}

QString displayName(const QString &platform) {
    using enum Component;
    static const QMap<Component, QString> names = {
        {program, "App"}, {mouse, "Mouse"}, {rockchip, "Device"}, {mediaTek, "Device"}, {deviceApp, "Device App"}};
    return names.value(componentOf(platform), platform.toUpper());
}

PendingUpdates buildPendingUpdates(const QList<UpdateProduct> &products, const InstalledVersions &installed,
                                   const std::function<QString(const UpdateProduct &)> &obstacleTo) {
    const bool isFallback = installed.firmwareName.trimmed().isEmpty();
    const QString firmwareName = isFallback ? "RK" : installed.firmwareName.trimmed();
    const bool isMediaTek = firmwareName.compare("MT_Velmora", Qt::CaseInsensitive) == 0;
    const QString androidKey = isMediaTek ? "android_MT" : "android_RK", socKey = isMediaTek ? "soc_MT" : "soc";
    const QString localAndroidVersion = installed.deviceApp.trimmed(), localSocVersion = installed.firmware.trimmed(),
                  localMouseVersion = installed.mouse.trimmed();
    logLine(name, "FirmwareName---> ", firmwareName, " (fallback: ", isFallback, ") | android key: ", androidKey,
            " | soc key: ", socKey);
    logLine(name, "userId=", installed.userId, " record=", installed.isChipKnown ? "found" : "nil", " | android='",
            localAndroidVersion, "' | soc='", localSocVersion, "' | mouse='", localMouseVersion, "' | name='",
            firmwareName, "'");

    QList<UpdateProduct> pending;
    QStringList obstacles, unknown;
    const auto consider = [&](const QString &key, const QString &current, const char *subject) {
        const auto product = findProduct(key, products);
        if (product && subject)
            logLine(name, subject, " Version---> local: ", current.isEmpty() ? "(none)" : current,
                    " | server: ", product->version);
        const bool isNeeded = key == "mouse" && installed.isMouseInBootloader;
        if (product && !isNeeded && !parseVersion(current))
            unknown += displayName(key);
        if (!product || (!isNeeded && !isNewVersion(product->version, current, key)))
            return product.has_value();
        const QString obstacle = isNeeded ? QString() : obstacleTo(*product);
        if (obstacle.isEmpty()) {
            pending += *product;
        } else {
            obstacles += displayName(key) + " V " + product->version + " can't be installed: " + obstacle + '.';
            logLine(name, "⏭️ ", obstacles.constLast());
        }
        return true;
    };
    consider("mac", installed.program, nullptr);
    if (installed.isChipKnown) {
        consider(androidKey, localAndroidVersion, "Android");
        if (!consider(socKey, localSocVersion, "SOC"))
            logLine(name, "SOC: no \"", socKey, "\" entry in manifest");
    } else {
        for (const UpdateProduct &product : products)
            if (isForEitherChip(product) && !unknown.contains(displayName(product.platform)))
                unknown += displayName(product.platform);
    }
    consider("mouse", localMouseVersion, "Mouse");
    const QStringList doubts =
        unknown.isEmpty() ? unknown
                          : QStringList("Your Velmora has not told enough to check these: " + unknown.join(", ") + '.');
    logLine(name, "Update Count---> ", pending.size());

    // The device's application comes last: it may need the new firmware.
    std::ranges::sort(pending, {}, platformRank);
    const bool isWaiting =
        std::ranges::any_of(pending, isForChip) && componentOf(pending.constLast().platform) == Component::deviceApp;
    const auto heldBack = isWaiting ? std::optional(pending.takeLast()) : std::nullopt;
    return {pending, heldBack, obstacles, doubts};
}

QString currentVersionLine(const QList<UpdateProduct> &pending, const InstalledVersions &installed) {
    if (pending.size() > 1)
        return "Please update in sequence";
    switch (componentOf(pending.value(0).platform)) {
    case Component::program:
        return "Current Zentrik App Version V " + installed.program;
    case Component::mouse:
        if (installed.isMouseInBootloader)
            return "The mouse waits for its firmware";
        return "Current Mouse Version V " + installed.mouse.trimmed();
    case Component::rockchip:
    case Component::mediaTek:
        return "Current Device Version V " + installed.firmware.trimmed();
    case Component::deviceApp:
        return "Current Velmora Version V " + installed.deviceApp.trimmed();
    case Component::unknown:
        break;
    }
    return {};
}
