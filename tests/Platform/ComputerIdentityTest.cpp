/*
 * Checks that the computer's id stays the same between calls, is a UUID that doesn't show the
 * system's own id, and without such an id depends on a file in the data folder.
 */
#include "Platform/Session/ComputerIdentity.h"
#include "Platform/Files/Places.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QUuid>

TEST(ComputerIdentity, StaysTheSameAlsoWithoutAnIdOfTheSystem) {
    const QByteArray systemId = "0123456789abcdef0123456789abcdef";
    const QString id = ComputerIdentity::id(systemId);
    EXPECT_EQ(id, ComputerIdentity::id(systemId));
    EXPECT_FALSE(QUuid(id).isNull());
    EXPECT_FALSE(QString(id).remove('-').contains(systemId, Qt::CaseInsensitive));

    const QString madeUp = ComputerIdentity::id({});
    EXPECT_NE(madeUp, ComputerIdentity::id(systemId));
    EXPECT_EQ(madeUp, ComputerIdentity::id({}));
    // A new id after the file is gone shows that the equal ones before were read back from it.
    QFile::remove(Places::dataFolder() + "/computer-id");
    EXPECT_NE(madeUp, ComputerIdentity::id({}));
}
