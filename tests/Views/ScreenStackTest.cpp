#include "OnboardingTest.h"
#include "Platform/Files/ImageFolder.h"
#include "Views/Engine.h"

#include <QBuffer>
#include <QGuiApplication>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickView>
#include <QtQml/qqmlextensionplugin.h>

Q_IMPORT_QML_PLUGIN(VelmoraPlugin)

// Qt, when it draws without a graphics card, never frees the pictures that it has drawn.
extern "C" const char *__lsan_default_suppressions() { return "leak:libQt6Quick.so\nleak:libQt6Gui.so\n"; }

// The screens as they are drawn.
class ScreenStackTest : public OnboardingTest {
protected:
    ScreenStackTest() {
        QObject::connect(window.engine(), &QQmlEngine::warnings, [](const QList<QQmlError> &errors) {
            for (const QQmlError &error : errors)
                ADD_FAILURE() << error.toString().toStdString();
        });
        prepareEngine(*window.engine(), images);
        start();
        window.resize(1330, 850);
        window.setResizeMode(QQuickView::SizeRootObjectToView);
        window.setInitialProperties({{"navigation", QVariant::fromValue(&navigation)}});
        window.setSource(QUrl("qrc:/Velmora/ScreenStack.qml"));
        window.show();
        window.requestActivate();
        settle();
    }

    void press(Qt::Key key, const QString &text = {}) {
        QKeyEvent down(QEvent::KeyPress, key, Qt::NoModifier, text), up(QEvent::KeyRelease, key, Qt::NoModifier, text);
        QCoreApplication::sendEvent(&window, &down);
        QCoreApplication::sendEvent(&window, &up);
    }

    // Clicks the button with this text, wherever it is.
    void click(const QString &text) {
        window.grabWindow(); // puts everything in its place
        const QQuickItem *button = find(text, window.contentItem());
        ASSERT_NE(button, nullptr) << text.toStdString();
        const QPointF place = button->mapToScene(QPointF(button->width() / 2, button->height() / 2));
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const Qt::MouseButtons held = type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton;
            QMouseEvent event(type, place, window.mapToGlobal(place), Qt::LeftButton, held, Qt::NoModifier);
            QCoreApplication::sendEvent(&window, &event);
        }
        settle();
    }

    ImageCache images;
    QQuickView window;

private:
    static const QQuickItem *find(const QString &text, const QQuickItem *root) {
        if (root->inherits("QQuickAbstractButton") && root->isVisible() && root->property("text") == text)
            return root;
        for (const QQuickItem *child : root->childItems())
            if (const QQuickItem *found = find(text, child))
                return found;
        return nullptr;
    }
};

TEST_F(ScreenStackTest, DrawsEveryScreen) {
    for (const ScreenType type : {ScreenType::bluetoothScan, ScreenType::usbScan, ScreenType::helloScreen,
                                  ScreenType::onBoardIndicator, ScreenType::nameEnter, ScreenType::sleepModeView,
                                  ScreenType::sideMenuView}) {
        navigation.push(type);
        EXPECT_NE(window.rootObject()->property("item").value<QObject *>(), nullptr) << int(type);
    }
}

TEST_F(ScreenStackTest, TheKeyboardLeadsThroughTheFirstSteps) {
    press(Qt::Key_Return);
    clock.advance(400ms);
    ASSERT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));

    navigation.push(ScreenType::onBoardIndicator);
    settle();
    for (int count = 0; count < 60; ++count)
        press(Qt::Key_E, "é");
    const QQuickItem *field = window.activeFocusItem();
    ASSERT_NE(field, nullptr);
    EXPECT_EQ(field->property("text").toString(), QString("é").repeated(50));
    press(Qt::Key_Return);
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
    navigation.push(ScreenType::sideMenuView);
    settle();
    for (const auto &[button, row] :
         {std::pair{"Inputs", "Inputs"}, {"Back", "Home"}, {"Game", "Nav Swipe"}, {"Settings", "Sound & Haptics"},
          {"Reset", "Reset"}, {"User Profile", "User Profile"}, {"Back", "Home"}}) {
        click(button);
        EXPECT_EQ(sideMenu.selectedMenuItem(), row) << button;
    }

    click("Plugins");
    click("Inputs");
    EXPECT_EQ(sideMenu.selectedMenuItem(), "Home") << "the menu is blurred";
    click("Close");
    click("Inputs");
    EXPECT_EQ(sideMenu.selectedMenuItem(), "Inputs");
}
