#include "Models/Resource.h"
#include "Models/Applications.h"
#include "support/CapturedLog.h"

#include <gtest/gtest.h>

#include <QSet>

TEST(Resource, SaysWhatIsMissingOrWrong) {
    CapturedLog log;
    EXPECT_FALSE(loadResourceJSON<ApplicationDataModel>("nothing"));
    EXPECT_FALSE(loadResourceJSON<ApplicationDataModel>("otherApplicationIds"));
    const auto lines = log.take();
    ASSERT_EQ(lines.size(), 2);
    EXPECT_EQ(lines[0], "❌ Failed to find nothing in bundle.");
    EXPECT_TRUE(lines[1].startsWith("❌ Error decoding JSON: "));
}

// Ids up to 12 are the catalogue's, those above 1000 are given out on each computer. An id goes to the application of
// that name or else to one whose name contains it or is contained in it, so no name may contain another.
TEST(Resource, FixesEachOtherApplicationToOneId) {
    const auto entries = loadResourceJSON<QList<OtherApplicationFixedIdEntry>>("otherApplicationIds");
    ASSERT_TRUE(entries);
    QSet<qint64> ids;
    for (const auto &entry : *entries) {
        EXPECT_TRUE(entry.id > 12 && entry.id <= 1000 && !ids.contains(entry.id)) << entry.name.toStdString();
        ids += entry.id;
        EXPECT_EQ(
            std::count_if(entries->begin(), entries->end(),
                          [&](const auto &other) { return other.name.contains(entry.name, Qt::CaseInsensitive); }),
            1)
            << entry.name.toStdString();
    }
}
