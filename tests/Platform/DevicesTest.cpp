/*
 * Covers how report lengths are worked out from a HID descriptor and whether udev rules in given
 * folders cover a device.
 */
#include "Platform/Devices/DeviceAccess.h"
#include "Platform/Devices/Hid.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

TEST(Hid, ReportLengthsComeFromTheDescriptor) {
    // Lengths are the longest input, output and feature report, plus one byte for the id. In the
    // second case report 4 has 8 + 2 bytes and report 5 has 264, so 265 wins. The others try push
    // and pop, a long item to skip, and a huge size with a cut-off end.
    const std::pair<const char *, Hid::ReportLengths> cases[] = {
        // The keyboard of the HID standard: eight bytes in, five lights out.
        {"0501 0906 A101 0507 19E0 29E7 1500 2501 7501 9508 8102 9501 7508 8101 9505 7501 0508 1901 2905 9102 9501 7503"
         "9101 9506 7508 1500 2565 0507 1900 2965 8100 C0",
         {9, 2, 0}},
        {"7508 8504 9508 B102 8505 960801 B102 8504 9502 B102", {0, 0, 265}},
        {"7508 9502 A4 9510 8102 B4 FE02009102 9102", {17, 3, 0}},
        {"77FFFFFFFF 97FFFFFFFF 8102 8102 B4 96", {16384, 0, 0}},
    };
    for (const auto &[descriptor, lengths] : cases)
        EXPECT_EQ(Hid::reportLengthsIn(QByteArray::fromHex(descriptor)), lengths) << descriptor;
}

TEST(DeviceAccess, OurRuleCoversTheLoadersAndOneForTheRunningDeviceDoesNot) {
    // The first rule is tied to one product, and the second is commented out, so neither covers
    // the devices below.
    const TestFiles other{{"a.rules", R"(ATTR{idVendor}=="2207", ATTR{idProduct}=="0013", TAG+="uaccess"
                                         # ATTR{idVendor}=="0e8d", TAG+="uaccess")"}};
    const QString ours = SCRIPTS;
    for (const DeviceAccess::Identity device : {DeviceAccess::Identity{0x062A, 0x6E00}, {0x2207}, {0x0E8D}}) {
        EXPECT_TRUE(DeviceAccess::hasRule(device, {other.path(), ours})) << device.vendor;
        EXPECT_FALSE(DeviceAccess::hasRule(device, {other.path()})) << device.vendor;
    }
}
