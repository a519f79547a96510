/*
 * Checks the order in which screens are built, shown, hidden and destroyed as the navigation path
 * changes. A screen double writes each event into a shared list; the fixture lets the root screen
 * appear and then empties that list. Building happens inside the call, while appearing and
 * disappearing wait for settle().
 */
#include "State/NavigationManager.h"
#include "Base/MainQueue.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

namespace {

// Notes what happens to it.
class NotedScreen : public Screen {
public:
    NotedScreen(QStringList &notes, const QString &title) : notes(notes), title(title) { notes << title + " built"; }
    ~NotedScreen() override { notes << title + " gone"; }
    void appear() override { notes << title + " appears"; }
    void disappear() override { notes << title + " disappears"; }

private:
    QStringList &notes;
    QString title;
};

} // namespace

class NavigationManagerTest : public testing::Test {
protected:
    NavigationManagerTest() {
        navigation.start([this](ScreenType type) {
            return std::make_unique<NotedScreen>(notes, type == ScreenType::setupScreen ? "setup"
                                                                                        : QString::number(int(type)));
        });
        settle();
        notes.clear();
    }

    // Declared before navigation and so destroyed after it, because the screens still write here
    // from their destructors.
    QStringList notes;
    MainQueue main;
    Listeners changes;
    NavigationManager navigation{main, changes};
};

TEST_F(NavigationManagerTest, TheOldScreenDisappearsBeforeTheNewOneAppears) {
    navigation.push(ScreenType::bluetoothScan);
    EXPECT_EQ(notes, QStringList({"0 built"}));
    settle();
    EXPECT_EQ(notes, QStringList({"0 built", "setup disappears", "0 appears"}));
}

TEST_F(NavigationManagerTest, ReplaceKeepsTheRootAndACoveredScreenLivesOn) {
    navigation.push(ScreenType::bluetoothScan);
    navigation.push(ScreenType::sideMenuView);
    settle();
    notes.clear();
    navigation.pop();
    settle();
    // There is no second "0 built": the covered screen comes back as the same object.
    EXPECT_EQ(notes, QStringList({"5 disappears", "5 gone", "0 appears"}));

    navigation.replace(ScreenType::sideMenuView);
    EXPECT_EQ(navigation.path(), QList<ScreenType>({ScreenType::sideMenuView}));
    // The first pop empties the path. The second finds nothing to remove and leaves the root,
    // which path() never lists here, in place.
    navigation.pop();
    navigation.pop();
    settle();
    EXPECT_TRUE(navigation.path().isEmpty());
    EXPECT_EQ(notes.constLast(), "setup appears");
}

TEST_F(NavigationManagerTest, AScreenThatIsGoneAgainAtOnceNeverAppears) {
    navigation.push(ScreenType::bluetoothScan);
    navigation.replace(ScreenType::sideMenuView);
    settle();
    EXPECT_FALSE(notes.contains("0 appears"));
    EXPECT_EQ(notes.constLast(), "5 appears");
}
