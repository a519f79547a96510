/*
 * Checks which updates are offered for given installed versions. isNewVersion compares two version
 * strings; buildPendingUpdates selects and sorts products by chip and version, and reports what it
 * holds back or can't judge. The products offered to it are all at 2.0, so an installed 1.0 is
 * behind and an installed 2.0 is current.
 */
#include "support/CapturedLog.h"
#include "support/PrintTo.h"
#include "Updates/Offer/PendingUpdates.h"
#include "Updates/Offer/Versions.h"

#include <gtest/gtest.h>

TEST(Versions, OnlyAReadableLaterOneIsNew) {
    const CapturedLog quiet;
    // Parts compare as numbers, so 1.10 is later than 1.9, while 1.2.0 is not later than 1.2. Two
    // to four parts are accepted, with plus signs or outer white space; an unreadable string on
    // either side means "not new". 9223372036854775808 is one more than a signed 64-bit integer
    // can hold.
    const std::tuple<const char *, const char *, bool> cases[] = {
        {"1.10", "1.9", true},   {"1.2.0.1", " 1.2\n", true}, {"+2.+0", "1.2.3.4", true},
        {"1.2.0", "1.2", false}, {"1.9.9", "2.0.0", false},   {"2.0", "UNKNOWN", false},
        {"2.0", " ", false},     {"2.0", "1", false},         {"2.0", "1.2.3.4.5", false},
        {"2.0", "1..2", false},  {"2.0", "1.-0", false},      {"2.0", "1. 2", false},
        {"2.0", "v1.0", false},  {"2.0-rc1", "1.0", false},   {"9223372036854775808.0", "1.0", false},
    };
    for (const auto &[latest, current, isNew] : cases)
        EXPECT_EQ(isNewVersion(latest, current, "mac"), isNew) << latest << " after " << current;
}

TEST(PendingUpdates, AreThoseOfTheDevicesChipInTheOrderOfInstalling) {
    const CapturedLog quiet;
    QList<UpdateProduct> products;
    // Not in the order of installing, with products for both chips, a repeated mouse and an
    // unknown platform, so that selecting and sorting both show in the result.
    for (const char *platform : {"android_RK", "android_MT", "SOC_mt", "soc", "mouse", "MOUSE", "mac", "watch"})
        products += UpdateProduct{.platform = platform, .version = "2.0"};
    const auto pendingWith = [&](const QString &firmware, const QString &name, const QString &others = "1.0") {
        QStringList platforms;
        for (const UpdateProduct &product :
             buildPendingUpdates(products, {1, true, others, others, firmware, others, name}).products)
            platforms += product.platform;
        return platforms.join(' ');
    };
    EXPECT_EQ(pendingWith("1.0", ""), "mac mouse soc");
    // A bare MT does not select the MT products, but MT_Velmora does, in either case and with
    // spaces around it.
    EXPECT_EQ(pendingWith("2.0", "MT"), "mac mouse android_RK");
    EXPECT_EQ(pendingWith("1.0", " mt_velmora "), "mac mouse SOC_mt");
    // Firmware of unknown version does not hold the android update back.
    EXPECT_EQ(pendingWith("", "MT_Velmora"), "mac mouse android_MT");
    EXPECT_EQ(pendingWith("2.0", "RK", "2.0"), "");
}

TEST(PendingUpdates, WhatTheDeviceHasNotToldIsNamedAndNothingForAChipThatMayBeAnotherIsOffered) {
    const CapturedLog quiet;
    const auto outcomeFor = [](const InstalledVersions &installed, const QStringList &platforms) {
        QList<UpdateProduct> products;
        for (const QString &platform : platforms)
            products += UpdateProduct{.platform = platform, .version = "2.0"};
        const PendingUpdates pending = buildPendingUpdates(products, installed);
        return pending.products.isEmpty() ? (pending.obstacles + pending.doubts).join('\n') : "an offer";
    };
    const auto notKnown = [](const QString &names) -> QString {
        return "Your Velmora has not told enough to check these: " + names + '.';
    };
    const InstalledVersions onlyApp{.deviceApp = "1.0"}, noMouse{.isChipKnown = true, .firmware = "2.0"};
    // The version of the device's app is known, but not the chip, so the app is named as well.
    EXPECT_EQ(outcomeFor(onlyApp, {"mouse", "android_RK", "android_MT", "soc_MT"}),
              notKnown("Device App, Device, Mouse"));
    EXPECT_EQ(outcomeFor(noMouse, {"mouse", "soc"}), notKnown("Mouse"));
    EXPECT_EQ(outcomeFor(noMouse, {"soc"}), "") << "there is nothing for the mouse";
}

TEST(PendingUpdates, TheDevicesApplicationWaitsOnlyForFirmwareThatCanBeInstalledHere) {
    const CapturedLog quiet;
    const QList<UpdateProduct> products = {{.platform = "android_RK", .version = "2.0"},
                                           {.platform = "soc", .version = "2.0"}};
    const InstalledVersions installed{.isChipKnown = true, .deviceApp = "1.0", .firmware = "1.0"};
    EXPECT_EQ(buildPendingUpdates(products, installed).heldBack, products[0]);

    // A non-empty text says why a product can't be installed here; an empty one means that it can.
    const auto withoutTool = [](const UpdateProduct &product) -> QString {
        return product.platform == "soc" ? "x" : "";
    };
    const PendingUpdates pending = buildPendingUpdates(products, installed, withoutTool);
    EXPECT_EQ(pending.products, products.first(1));
    EXPECT_FALSE(pending.heldBack);
}
