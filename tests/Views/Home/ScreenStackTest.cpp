#include "Platform/Files/ImageFolder.h"
#include "Views/ScreenTest.h"
#include "Views/TestWindow.h"

#include <QBuffer>

// The screens as they are drawn.
class ScreenStackTest : public ScreenTest {
protected:
    ScreenStackTest() {
        holdNewProfiles();
        start();
    }

    TestWindow window{*this};
};

TEST_F(ScreenStackTest, DrawsEveryScreen) {
    for (const ScreenType type :
         {ScreenType::bluetoothScan, ScreenType::usbScan, ScreenType::helloScreen, ScreenType::onBoardIndicator,
          ScreenType::nameEnter, ScreenType::sleepModeView, ScreenType::sideMenuView}) {
        navigation.push(type);
        EXPECT_NE(window.rootObject()->property("item").value<QObject *>(), nullptr) << int(type);
    }
}

TEST_F(ScreenStackTest, TheKeyboardLeadsThroughTheFirstSteps) {
    window.press(Qt::Key_Return);
    clock.advance(400ms);
    ASSERT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));

    navigation.push(ScreenType::onBoardIndicator);
    settle();
    for (int count = 0; count < 60; ++count)
        window.press(Qt::Key_E, "é");
    const QQuickItem *field = window.activeFocusItem();
    ASSERT_NE(field, nullptr);
    EXPECT_EQ(field->property("text").toString(), QString("é").repeated(50));
    window.press(Qt::Key_Return);
    EXPECT_EQ(newProfile, QString("é").repeated(50));
}

TEST_F(ScreenStackTest, ShowsThePicturesOfTheImageFolderAsTheyAreNow) {
    const auto store = [this](QColor color) {
        QImage image(10, 10, QImage::Format_RGB32);
        image.fill(color);
        QBuffer file;
        image.save(&file, "PNG");
        ASSERT_TRUE(saveImageToSoftwareFolder(file.data(), "1-wallpaper-sea.png"));
        images.revision = images.revision + 1;
    };
    const auto shows = [this](QColor color) {
        return waitUntil([&] { return window.grabWindow().pixelColor(100, 100) == color; });
    };
    store(Qt::blue);
    window.setInitialProperties({{"fileName", "1-wallpaper-sea.png"}});
    window.setSource(QUrl("qrc:/Velmora/QbFilesImageView.qml"));
    EXPECT_TRUE(shows(Qt::blue));
    store(Qt::green);
    EXPECT_TRUE(shows(Qt::green));
    EXPECT_EQ(images.source("../secret.png", 0), QUrl());
}

TEST_F(ScreenStackTest, TheMenuTheTilesAndTheHeaderLeadFromScreenToScreen) {
    users.insertUser({.name = "Marie", .isDefaultUser = true});
    navigation.push(ScreenType::sideMenuView);
    settle();
    for (const auto &[button, row] : {std::pair{"Inputs", "Inputs"},
                                      {"Back", "Home"},
                                      {"Game", "Nav Swipe"},
                                      {"Settings", "Sound & Haptics"},
                                      {"Reset", "Reset"},
                                      {"User Profile", "User Profile"},
                                      {"Back", "Home"}}) {
        window.click(button);
        EXPECT_EQ(sideMenu.selectedMenuItem(), row) << button;
    }

    window.click("Plugins");
    window.click("Inputs");
    EXPECT_EQ(sideMenu.selectedMenuItem(), "Home") << "the menu is blurred";
    window.click("Close");
    window.click("Inputs");
    EXPECT_EQ(sideMenu.selectedMenuItem(), "Inputs");
}

TEST_F(ScreenStackTest, ANewScreenHasTheKeyboardAtItsFirstControl) {
    users.insertUser({.name = "Marie", .isDefaultUser = true});
    window.press(Qt::Key_Tab);
    navigation.push(ScreenType::sideMenuView);
    ASSERT_TRUE(waitUntil([&] { return window.focused() == "Home Screen"; })) << window.focused().toStdString();
    for (int tile = 0; tile < 3; ++tile)
        window.press(Qt::Key_Tab);
    window.press(Qt::Key_Return);
    EXPECT_TRUE(waitUntil([&] { return window.focused() == "Track Pad Gestures"; })) << window.focused().toStdString();
}

TEST_F(ScreenStackTest, AWindowThatIsOpenedAgainHasTheKeyboardInItsScreen) {
    navigation.push(ScreenType::sideMenuView);
    settle();
    TestWindow next(*this);
    next.press(Qt::Key_Tab);
    EXPECT_EQ(next.focused(), "Home Screen");
}

TEST_F(ScreenStackTest, WhoWritesGoesOnThereWhenTheDeviceIsBackOrTheWindow) {
    users.insertUser({.name = "Marie", .isDefaultUser = true});
    navigation.push(ScreenType::sideMenuView);
    settle();
    sideMenu.selectMenuItem("Rapid Task Create");
    settle();
    const auto text = [](TestWindow &window) { return window.find("Text")->property("text").toString(); };
    window.click("Text");
    for (const char *letter : {"a", "b", "c", "d"})
        window.press(Qt::Key_A, letter);
    window.press(Qt::Key_Left);
    window.press(Qt::Key_Left, {}, Qt::ShiftModifier);

    navigation.interrupt(ScreenType::sleepModeView);
    settle();
    window.press(Qt::Key_A, "-"); // he hasn't looked up
    navigation.replace(ScreenType::sideMenuView);
    window.press(Qt::Key_A, "C");
    EXPECT_EQ(text(window), "abCd");

    window.hide();
    TestWindow next(*this);
    next.press(Qt::Key_A, "!");
    EXPECT_EQ(text(next), "abC!d");

    next.click("Applications section");
    next.find("Add application")->forceActiveFocus(); // the section is still unfolding
    next.press(Qt::Key_Return);
    next.press(Qt::Key_A, "g");
    navigation.interrupt(ScreenType::sleepModeView);
    settle();
    navigation.replace(ScreenType::sideMenuView);
    EXPECT_TRUE(waitUntil([&] { return next.focused() == "Search"; })) << next.focused().toStdString();
    next.press(Qt::Key_Space, " ");
    EXPECT_EQ(next.activeFocusItem()->property("text").toString(), "g ");
}

TEST_F(ScreenStackTest, TabReachesEveryControlOfEveryScreen) {
    navigation.push(ScreenType::sideMenuView);
    users.insertUser({.name = "Marie", .isDefaultUser = true});
    settle();
    for (const MenuItem &item : menuItems(*this)) {
        sideMenu.selectMenuItem(item.id);
        clock.advance(1s);
        window.grabWindow();
        QList<QQuickItem *> unreached;
        const std::function<void(QQuickItem *)> collect = [&](QQuickItem *part) {
            if (!part->isVisible() || !part->isEnabled())
                return;
            if (part->inherits("QQuickAbstractButton") || part->inherits("QQuickTextInput"))
                unreached += part;
            std::ranges::for_each(part->childItems(), collect);
        };
        const auto canBeUsed = [&] { // a screen may begin with a wait
            collect(window.contentItem());
            return !unreached.isEmpty();
        };
        EXPECT_TRUE(waitUntil(canBeUsed)) << item.id.toStdString();
        for (qsizetype presses = 3 * unreached.size(); presses > 0 && !unreached.isEmpty(); --presses) {
            window.press(Qt::Key_Tab);
            unreached.removeAll(window.activeFocusItem());
        }
        for (const QQuickItem *control : unreached)
            ADD_FAILURE() << item.id.toStdString() << ": " << control->property("text").toString().toStdString();
    }
}
