/*
 * Checks that adding the login item writes an autostart entry for the running program, and that
 * the status follows what the entry says afterwards. The first expectation needs a settings folder
 * without such an entry.
 */
#include "Platform/Session/LoginItem.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <QStandardPaths>

using LoginItem::Status;

TEST(LoginItem, StartsThisProgramUntilThePersonSwitchesItOff) {
    EXPECT_EQ(LoginItem::status(), Status::notRegistered);
    EXPECT_EQ(LoginItem::add(), QString());
    EXPECT_EQ(LoginItem::status(), Status::enabled);

    const QString file =
        QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/autostart/velmora-desk.desktop";
    const QByteArray entry = contentOf(file);
    // The quote before the argument closes the program's path, which keeps a path with spaces in
    // one piece.
    EXPECT_TRUE(entry.contains("PlatformTests\" --at-login\n")) << entry.constData();

    const struct {
        const char *from, *to;
        Status status;
    } cases[] = {
        {"enabled=true", "enabled=false", Status::requiresApproval},
        {"Type=", "Hidden=true\nType=", Status::requiresApproval},
        {"PlatformTests", "OldPlace", Status::notRegistered},
    };
    for (const auto &[from, to, status] : cases) {
        // Each case edits a fresh copy of the entry, so the changes don't add up.
        writeFile(file, QByteArray(entry).replace(from, to));
        EXPECT_EQ(LoginItem::status(), status) << to;
    }
}
