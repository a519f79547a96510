#include "Persistence/PersonalizeDBManager.h"
#include "Persistence/UserDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

class PersonalizeDBManagerTest : public testing::Test {
protected:
    PersonalizeDBManagerTest() {
        users.insertUser({.name = "Alice"});
        users.insertUser({.name = "Bob"});
    }

    static PersonalizeDataModel homeScreen(qint64 userId, const QString &bgImage,
                                           const QList<QList<qint64>> &items = {}) {
        PersonalizeDataModel model{.userId = userId, .bgImage = bgImage, .font = "Roboto"};
        for (const QList<qint64> &cells : items)
            model.layouts += PersonalizeLayoutModel{.id = 99,
                                                    .userId = 99,
                                                    .layoutId = cells,
                                                    .widgetType = "appWidget",
                                                    .widgetSize = "1x1",
                                                    .widgetName = "Safari",
                                                    .applications = {{7, 99, 2, 20}, {8, 99, 0, 10}, {9, 99, 1, 30}}};
        return model;
    }

    QString background(qint64 userId) { return personalize.fetchPersonalizeData(userId)->bgImage; }

    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
    UserDBManager users{db};
    PersonalizeDBManager personalize{db};
};

TEST_F(PersonalizeDBManagerTest, ReadsAHomeScreenInTheOrderOfItsCells) {
    ASSERT_TRUE(
        personalize.savePersonalizeData({homeScreen(1, "prism", {{5}, {2, 3}, {}, {2}}), homeScreen(2, "mirror")}));

    const auto model = personalize.fetchPersonalizeData(1);
    ASSERT_TRUE(model);
    EXPECT_EQ(model->id, 1);
    QList<QList<qint64>> cells;
    for (const PersonalizeLayoutModel &layout : model->layouts) {
        cells += layout.layoutId;
        EXPECT_EQ(layout.userId, 1);
        QList<qint64> applications;
        for (const AppShortcutModel &application : layout.applications) {
            EXPECT_EQ(application.layoutForeignKey, layout.id);
            applications += application.appId;
        }
        EXPECT_EQ(applications, QList<qint64>({10, 30, 20}));
    }
    EXPECT_EQ(cells, QList<QList<qint64>>({{2, 3}, {2}, {5}, {}}));
    EXPECT_EQ(personalize.getAllPersonalizeData().size(), 2);
}

TEST_F(PersonalizeDBManagerTest, HasADefaultForWhatIsNotStored) {
    EXPECT_EQ(toLine(*personalize.fetchPersonalizeData(1)),
              R"({"userId":1,"bgImage":"mirror","font":"Roboto","layouts":[]})");
    EXPECT_TRUE(personalize.getAllPersonalizeData().isEmpty());
}

TEST_F(PersonalizeDBManagerTest, KeepsTheOldHomeScreensWhenANewOneCannotBeStored) {
    ASSERT_TRUE(personalize.replaceAll({homeScreen(1, "old", {{1}}), homeScreen(2, "old", {{1}})}));
    log.take();

    EXPECT_FALSE(personalize.replaceAll({homeScreen(1, "new"), homeScreen(3, "nobody's")}));
    EXPECT_EQ(log.take(), QList<QByteArray>({"Rolling back insert failure for userId: 3"}));
    EXPECT_EQ(personalize.fetchPersonalizeData(1)->layouts.size(), 1);

    EXPECT_TRUE(personalize.replacePersonalizeData(homeScreen(1, "new", {{1}, {2}})));
    EXPECT_EQ(background(1), "new");
    EXPECT_EQ(personalize.fetchPersonalizeData(1)->layouts.size(), 2);
    EXPECT_EQ(background(2), "old");

    EXPECT_TRUE(personalize.replaceAll({}));
    for (const char *table : {"PersonalizeMeta", "Layouts", "AppShortcuts"})
        EXPECT_FALSE(db.row(QByteArray("SELECT id FROM ") + table, [](const Row &row) { return row.integer(0); }))
            << table;
}

TEST_F(PersonalizeDBManagerTest, TakesOnlyTheNameOfABackground) {
    const std::pair<const char *, const char *> cases[] = {
        {"1-wallpaper-Beach.png", "Beach"}, {"prism", "prism"}, {"../../.bashrc", "mirror"},
        {"1-wallpaper-../x.png", "mirror"}, {"", "mirror"},
    };
    for (const auto &[given, stored] : cases) {
        ASSERT_TRUE(personalize.replacePersonalizeData(homeScreen(1, given, {{1}}))) << given;
        EXPECT_EQ(background(1), stored) << given;
        EXPECT_EQ(personalize.fetchPersonalizeData(1)->layouts.size(), 1);
    }
}

TEST_F(PersonalizeDBManagerTest, HasNoHomeScreenWhenItCouldNotReadAllOfIt) {
    ASSERT_TRUE(personalize.savePersonalizeData({homeScreen(1, "prism")}));
    ASSERT_TRUE(db.run("DROP TABLE AppShortcuts;"));
    EXPECT_TRUE(personalize.fetchPersonalizeData(1).failed());
    EXPECT_TRUE(personalize.getAllPersonalizeData().failed());
}
