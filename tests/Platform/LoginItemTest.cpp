#include "Platform/Session/LoginItem.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QStandardPaths>

using LoginItem::Status;

TEST(LoginItem, StartsThisProgramUntilThePersonSwitchesItOff) {
    EXPECT_EQ(LoginItem::status(), Status::notRegistered);
    EXPECT_EQ(LoginItem::add(), QString());
    EXPECT_EQ(LoginItem::status(), Status::enabled);

    QFile file(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
               "/autostart/velmora-desk.desktop");
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray entry = file.readAll();
    file.close();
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
        ASSERT_TRUE(file.open(QFile::WriteOnly | QFile::Truncate));
        file.write(QByteArray(entry).replace(from, to));
        file.close();
        EXPECT_EQ(LoginItem::status(), status) << to;
    }
}
