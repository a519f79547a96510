#include "Input/ApplicationResolution.h"
#include "support/CapturedLog.h"

#include <gtest/gtest.h>

TEST(ApplicationResolution, FindsWhatALooseNameMeans) {
    QList<InstalledApplication> installed;
    for (const char *name : {"Google Chrome Canary", "Google Chrome", "Android Studio", "Visual Studio Code",
                             "TextEdit", "Калькулятор", "計算機", "Zoë's Notes"})
        installed += {.identifier = "org.example.X" + QString::number(installed.size()), .name = name};
    installed +=
        {.identifier = "org.example.Taschen", .name = "Taschenrechner", .names = {"Calculator", "Calculatrice"}};
    installed += {.identifier = "hidden", .name = "Hidden Helper", .isInMenus = false};

    const struct {
        const char *asked, *found;
        int score;
    } cases[] = {
        {"chrome", "Google Chrome", 1000},
        {"Visual Studio Code.app", "Visual Studio Code", 1000},
        {"code", "Visual Studio Code", 1000},
        {"Notepad", "TextEdit", 1000},
        {"studio", "Android Studio", 910},
        {"android studio preview", "Android Studio", 1000},
        {"zoe s notes", "Zoë's Notes", 1000},
        {"Meeting Notes", "Zoë's Notes", 510}, // one word is enough
        {"Калькулятор", "Калькулятор", 2000},
        {"Заметки", "", 0},
        {"calculatrice", "Taschenrechner", 1000}, // as it was called in another language
        {"taschen", "Taschenrechner", 600},
        {"cod", "", 0},
        {"Hidden Helper Tool", "", 0},
        {"", "", 0},
        {"../../bin/sh", "", 0},
    };
    for (const auto &[asked, found, score] : cases) {
        const auto match = resolveApplication(asked, installed).value_or(ResolvedApplicationMatch());
        EXPECT_EQ(match.application.name, found) << asked;
        EXPECT_EQ(match.score, score) << asked;
    }
}

TEST(ApplicationResolution, GivesTheOwnBrowserToWhoHasNoChrome) {
    CapturedLog log;
    const auto match = resolveApplication("Chrome", {{.name = "Safari"}});
    ASSERT_TRUE(match);
    EXPECT_EQ(match->application.name, "Safari");
    EXPECT_EQ(log.take(), QList<QByteArray>({"⚠️ Chrome not installed — falling back to Safari"}));
}
