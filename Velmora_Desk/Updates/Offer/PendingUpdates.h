#pragma once

#include "Models/Updates.h"

#include <functional>

// What a manifest's `platform` stands for, in the order of installing.
enum class Component { program, mouse, rockchip, mediaTek, deviceApp, unknown };
Component componentOf(const QString &platform);

// The component's name on the screens.
QString displayName(const QString &platform);

// The versions that run here and on the device; empty where unknown.
struct InstalledVersions {
    qint64 userId = 0;
    bool isChipKnown = false; // the device has told its firmware, for this user or another
    QString program, deviceApp, firmware, mouse;
    QString firmwareName;             // tells the family of the chip
    bool isMouseInBootloader = false; // it has no firmware that works, whatever version it once reported
};

struct PendingUpdates {
    // The products that are newer than what is installed, in the order in which they must be installed.
    QList<UpdateProduct> products;
    // The device's application, while it waits for the chip's firmware.
    std::optional<UpdateProduct> heldBack;
    // In words for the person: why others that are newer can't be installed on this computer, and of which nobody knows
    // whether there are newer ones.
    QStringList obstacles, doubts;
};
// `obstacleTo` says why a product can't be installed on this computer; nothing when it can.
PendingUpdates buildPendingUpdates(
    const QList<UpdateProduct> &products, const InstalledVersions &installed,
    const std::function<QString(const UpdateProduct &)> &obstacleTo = [](const auto &) { return QString(); });

// The line below the title of the card that offers the first of them.
QString currentVersionLine(const QList<UpdateProduct> &pending, const InstalledVersions &installed);
