#include "Models/Resource.h"
#include "Models/ActionShortcuts.h"
#include "Models/Applications.h"
#include "Models/Shortcuts.h"
#include "support/CapturedLog.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QMap>
#include <QSet>

namespace {

bool isPicture(const QString &iconName, const QString &iconPath) {
    return iconPath == "images/" + iconName + ".svg" && QFile::exists(":/" + iconPath);
}

// What the desktop makes of the browsers' keys for going back and forward.
const QMap<QString, QString> desktopChords = {{"55+123", "ALT + LEFT"}, {"55+124", "ALT + RIGHT"}};

} // namespace

TEST(Resource, SaysWhatIsMissingOrWrong) {
    CapturedLog log;
    EXPECT_FALSE(loadResourceJSON<ApplicationDataModel>("nothing"));
    EXPECT_FALSE(loadResourceJSON<ApplicationDataModel>("otherApplicationIds"));
    const auto lines = log.take();
    ASSERT_EQ(lines.size(), 2);
    EXPECT_EQ(lines[0], "❌ Failed to find nothing in bundle.");
    EXPECT_TRUE(lines[1].startsWith("❌ Error decoding JSON: "));
}

// Ids below 1000 are the catalogue's, those from 1001 on are counted on each computer.
TEST(Resource, FixesEachOtherApplicationToOneId) {
    const auto entries = loadResourceJSON<QList<OtherApplicationFixedIdEntry>>("otherApplicationIds");
    ASSERT_TRUE(entries);
    QSet<qint64> ids;
    for (const auto &entry : *entries) {
        EXPECT_TRUE(entry.id > 9000 && !ids.contains(entry.id)) << entry.name.toStdString();
        ids += entry.id;
    }
}

TEST(Resource, ListsShortcutsWhoseKeysAreWhatTheyShow) {
    for (const char *list : {"browser_shortcut", "word_shortcut", "powerpoint_shortcut", "illustrator_shortcut",
                             "photoshop_shortcut", "premierpro_shortcut"}) {
        const auto model = loadResourceJSON<ShortcutDataModel>(list);
        ASSERT_TRUE(model) << list;
        QSet<QString> keys;
        for (qsizetype i = 0; i < model->shortcuts.size(); ++i) {
            const ShortcutData &shortcut = model->shortcuts[i];
            const QString shown = desktopChords.value(shortcut.mac, macShortcutToWindows(shortcut.mac));
            EXPECT_TRUE(isKeyCodeShortcut(shortcut.mac)) << list << " " << shortcut.name.toStdString();
            EXPECT_EQ(shortcut.windows, shown) << list << " " << shortcut.name.toStdString();
            EXPECT_FALSE(keys.contains(shortcut.mac)) << list << " " << shortcut.name.toStdString();
            EXPECT_TRUE(isPicture(shortcut.iconName, shortcut.iconPath)) << shortcut.iconName.toStdString();
            EXPECT_EQ(shortcut.id, i + 1);
            EXPECT_EQ(shortcut.type, "shortcut");
            keys += shortcut.mac;
        }
    }
}

TEST(Resource, BeginsEachApplicationOfTheCatalogueWithSixOfItsShortcuts) {
    const struct {
        const char *name, *list;
    } expected[] = {{"Google Chrome", "browser_shortcut"},         {"Safari", "browser_shortcut"},
                    {"Microsoft Word", "word_shortcut"},           {"Microsoft PowerPoint", "powerpoint_shortcut"},
                    {"Illustrator", "illustrator_shortcut"},       {"Photoshop", "photoshop_shortcut"},
                    {"Adobe Premiere Pro", "premierpro_shortcut"}, {"Opera", "browser_shortcut"}};
    const auto catalogue = loadResourceJSON<ApplicationDataModel>("applicationData");
    ASSERT_TRUE(catalogue);
    ASSERT_EQ(catalogue->applications.size(), 12);
    for (qsizetype i = 0; i < 12; ++i) {
        const ApplicationData &application = catalogue->applications[i];
        EXPECT_EQ(application.id, i + 1);
        EXPECT_TRUE(isPicture(application.iconName, application.iconPath)) << application.name.toStdString();
        if (i >= std::ssize(expected)) {
            EXPECT_TRUE(application.shortCuts.isEmpty());
            continue;
        }
        EXPECT_EQ(application.name, expected[i].name);
        EXPECT_EQ(application.shortCuts.size(), 6);
        const auto shortcuts = loadResourceJSON<ShortcutDataModel>(expected[i].list)->shortcuts;
        for (const ShortcutType &reference : application.shortCuts)
            EXPECT_TRUE(shortcuts.contains(ShortcutData{.id = reference.id, .type = reference.type}));
    }
}
