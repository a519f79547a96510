/*
 * Follows a user's own wallpaper from the choice of a file through the cropper and the transfer to
 * the device until it becomes the background. The tests make real picture files, save a crop and
 * then play the device, whose answer completes the upload. Cropping happens in the view, but
 * userWallpapers counts the uploads and outlives the screen. The stored background changes only
 * once the device has the picture, so a test has to answer for it before it checks for the new
 * one.
 */
#include "ViewModels/Personalize/Wallpapers.h"
#include "Views/Personalize/PersonalizeTest.h"
#include "Views/TestWindow.h"

#include <QGuiApplication>
#include <QImageWriter>
#include <QPainter>
#include <QQmlContext>
#include <QQmlEngine>
#include <QStyleHints>
#include <QTest>

class WallpapersTest : public PersonalizeTest {
protected:
    // Red on the left, blue on the right.
    static QImage picture(QSize size = {400, 200}) {
        QImage image(size, QImage::Format_RGB32);
        image.fill(Qt::red);
        // The rectangle reaches past the right edge and is clipped there. The temporary painter
        // ends with this statement, before the image is returned.
        QPainter(&image).fillRect(QRect(QPoint(size.width() / 2, 0), size), Qt::blue);
        return image;
    }
    QString picked(const QString &name, QSize size = {400, 200}) {
        EXPECT_TRUE(picture(size).save(folder.filePath(name)));
        return folder.filePath(name);
    }
    QString pathOf(const QString &name) const { return Places::imageFolder() + u'/' + wallpaperFileName(userId, name); }

    QString ownLabels() const {
        QStringList labels;
        // The first six entries are the built-in wallpapers, which leaves room for four of the
        // user's own under the limit of ten.
        for (const WallpaperModel &wallpaper : personalize.availableWallpaper().sliced(6))
            labels += wallpaper.imageLable;
        return labels.join(u',');
    }

    WallpaperCropper &crop(const QStringList &files) {
        WallpaperCropper &cropper = openWith({builtIn("Audio1x1Widget", 1)}).cropper;
        // The frame and the square are measured in the view's coordinates, so the view needs a
        // size before a picture comes.
        cropper.setViewSize({800, 600});
        cropper.crop(files);
        settle();
        return cropper;
    }

    // Plays the device's part of a transfer.
    void takePicture(const QString &name) {
        // The upload must have started before the device says that it is ready, and the device
        // must be ready before it reports the picture as received. The name has to be the one that
        // the picture was sent under.
        settle();
        device.sendLine("IMAGE_READY");
        settle();
        device.sendLine(toLine(ImageReceivedModel{"update", "ImageReceivedData", {true, "wallpaper", name}}));
        stayConnected(2s);
    }
};

TEST_F(WallpapersTest, ListsTheUsersOwnPicturesAndFindsTheOneThatIsMeant) {
    picture().save(pathOf("Red_sunset"));
    picture().save(pathOf("sun"));
    picture().save(pathOf("jpeg").replace(".png", ".jpg"));
    // Another user's id that begins with the same digits, as 11 does with 1, must not let the
    // picture into this user's list.
    picture().save(Places::imageFolder() + u'/' + wallpaperFileName(userId * 10 + 1, "others"));
    QImage(1, 1, QImage::Format_Mono).save(pathOf("tiny"));
    QFile::resize(pathOf("tiny"), 100);
    QFile::copy(":/applicationData.json", pathOf("broken"));

    // An exact name wins over a partial one: \"sun\" finds sun although Red_sunset contains it
    // too. A part is enough where nothing fits exactly, as for \"sunset\", and case does not
    // matter, as for \"abyss\".
    for (const auto &[name, label] : {std::pair("sun", "sun"), {"sunset", "Red sunset"}, {"abyss", "Abyss"}}) {
        store({builtIn("Audio1x1Widget", 1)}, name);
        personalize.loadUserPersonalizeDBData();
        EXPECT_EQ(personalize.backgroundImage().imageLable, label);
    }
    EXPECT_EQ(ownLabels(), "Red sunset,sun");
}

TEST_F(WallpapersTest, TheDeviceGetsAPlainNameThatIsNoneOfItsOwn) {
    picture().save(pathOf("a-b_v2"));
    picture().save(pathOf("a-b_v2_2"));
    // Blanks, dots and exclamation marks become underscores. A name that is taken, by a file or by
    // a built-in wallpaper such as prism, gets the next free number, and one with no usable
    // letters becomes \"picture\".
    for (const auto &[file, name] : {std::pair("/a/Beach day!.jpg", "Beach_day_"),
                                     {"a-b.v2.png", "a-b_v2_3"}, // each picture has a name of its own
                                     {"4k-wallpaper-1.jpg", "4k_wallpaper_1"},
                                     {"prism.tiff", "prism_2"},
                                     {"Море.png", "picture"},
                                     {"/a/.png", "picture"}})
        EXPECT_EQ(wallpaperNameFor(userId, file), name);
}

TEST_F(WallpapersTest, TheSquareStaysInsideThePicture) {
    WallpaperCropper &cropper = crop({picked("a.png")});
    // The picture of 400 by 200 is doubled to fill the width, which leaves 100 above and below.
    // The square starts with 60 percent of the shorter side, 0.6 * 400 = 240, in the middle of the
    // frame.
    EXPECT_EQ(cropper.imageFrame.value(), QRectF(0, 100, 800, 400));
    EXPECT_EQ(cropper.cropRect.value(), QRectF(280, 180, 240, 240));

    cropper.beginGesture();
    // Each translation counts from beginGesture and not from the step before, so the last one
    // gives 240 + 10 = 250. Only the horizontal part matters. The side never falls below 50, and
    // from y = 180 it can grow by no more than the bottom edge at 500 allows, which is 320.
    const std::pair<QPointF, qreal> sides[] = {{{0, 70}, 240}, {{-300, 0}, 50}, {{900, 0}, 320}, {{10, 0}, 250}};
    for (const auto &[translation, side] : sides) {
        cropper.resizeChanged(translation);
        EXPECT_EQ(cropper.cropRect.value(), QRectF(280, 180, side, side));
    }
    cropper.beginGesture();
    cropper.moveChanged({-999, 999});
    EXPECT_EQ(cropper.cropRect.value(), QRectF(0, 250, 250, 250));
    // The square keeps its place in the picture when the view changes. The frame shrinks to half
    // and now starts at y = 0, so (250 - 100) / 2 = 75 and the side is 125.
    cropper.setViewSize({400, 200});
    EXPECT_EQ(cropper.cropRect.value(), QRectF(0, 75, 125, 125));
}

TEST_F(WallpapersTest, ACropIsStoredSentAndBecomesTheBackgroundEvenWhenTheScreenHasGone) {
    WallpaperCropper &cropper = crop({picked("Beach day.tiff")});
    cropper.beginGesture();
    cropper.moveChanged({999, 0});
    cropper.saveCrop();
    EXPECT_EQ(userWallpapers.runningUploads, 1);
    // Leaves the screen while the upload is still running, so what follows must not depend on the
    // view.
    sideMenu.selectMenuItem("Home");
    takePicture("Beach_day");

    const QImage kept(pathOf("Beach_day"));
    // The square of 240 on the screen is 120 pixels in the picture, which was shown at twice its
    // size. It was moved to the right edge, hence the blue.
    EXPECT_EQ(kept.size(), QSize(120, 120));
    EXPECT_EQ(kept.pixelColor(0, 0), QColor(Qt::blue));
    EXPECT_EQ(userWallpapers.runningUploads, 0);
    EXPECT_EQ(stored().bgImage, "Beach_day");
    EXPECT_EQ(personalize.backgroundImage().imageLable, "Beach day");
}

TEST_F(WallpapersTest, APictureMayHaveTheLongestName) {
    const QString name(250, u'x');
    crop({picked(name + ".png")}).saveCrop();
    takePicture(name);
    EXPECT_EQ(ownLabels(), name);
}

TEST_F(WallpapersTest, ADoubleClickSavesOnePictureAndTheLimitHolds) {
    for (const char *name : {"a", "b"})
        picture().save(pathOf(name));
    PersonalizeView &view = openWith({builtIn("Audio1x1Widget", 1)});
    TestWindow window(*this);
    // Six built-in wallpapers and two of the user's own leave room for two more, so the third file
    // is turned away with a toast.
    view.cropPictures({QUrl::fromLocalFile(picked("Море.png")), QUrl::fromLocalFile(picked("Лето.png")),
                       QUrl::fromLocalFile(picked("third.png"))});
    settle();
    const QQuickItem *toast = nullptr;
    ASSERT_TRUE(waitUntil([&] { return (toast = window.find("Max 10 wallpapers. Replace one to add new.")); }));
    EXPECT_TRUE(toast->isEnabled()) << "it lies above the picture";
    const QPointF save = window.centreOf("Save");
    QStyleHints *hints = QGuiApplication::styleHints();
    ASSERT_TRUE(waitUntil([&] { // which has opened by itself
        window.click("Save");
        return userWallpapers.runningUploads == 1;
    }));
    // An hour makes the next click count as the second half of a double click. It must not save
    // the second picture, which is already in the cropper. The -1 below goes back to the
    // platform's interval, without which the later click on Save would be ignored too.
    hints->setMouseDoubleClickInterval(3600'000); // however busy the machine is
    window.clickAt(save);
    settle();
    hints->setMouseDoubleClickInterval(-1);
    EXPECT_TRUE(view.cropper.showCropper);
    EXPECT_EQ(userWallpapers.runningUploads, 1);

    window.click("Save");
    settle();
    // Neither Cyrillic name can be used on the device, so the pictures travel as picture and
    // picture_2, while the labels keep the names of the files.
    takePicture("picture");
    takePicture("picture_2");
    EXPECT_FALSE(view.cropper.showCropper);
    EXPECT_EQ(ownLabels(), "a,b,Море,Лето");
}

TEST_F(WallpapersTest, APictureThatCannotBeStoredIsNotChosen) {
    WallpaperCropper &cropper = crop({picked("a.png")});
    ASSERT_TRUE(QDir().mkpath(pathOf("a") + ".due")); // a folder is in the way
    cropper.saveCrop();
    settle();
    stayConnected(1s);
    EXPECT_EQ(userWallpapers.runningUploads, 0);
    EXPECT_EQ(stored().bgImage, "prism");
    EXPECT_EQ(personalize.toast.toastMessage.value(), "The picture could not be saved.");
}

TEST_F(WallpapersTest, PicturesComeOneAfterAnotherUprightAndPastTheUnreadable) {
    // A TIFF under the name of a JPEG, with the turn noted in the file instead of applied to the
    // pixels. Reading has to go by the content and honour the turn.
    QImageWriter photograph(folder.filePath("turned.jpg"));
    photograph.setTransformation(QImageIOHandler::TransformationRotate90);
    photograph.setFormat("tiff");
    ASSERT_TRUE(photograph.write(picture()));
    // Closes the file so that everything is on the disk before the cropper reads it.
    photograph.device()->close();

    WallpaperCropper &cropper = crop({picked("a.png"), folder.filePath("missing.png"), photograph.fileName()});
    cropper.cancelCrop();
    settle();
    EXPECT_EQ(personalize.toast.toastMessage.value(), "missing.png can't be read.");
    // Upright, the picture is 200 by 400. It is enlarged by 1.5 to the height of 600, and the
    // width of 300 is centred at (800 - 300) / 2 = 250.
    EXPECT_EQ(cropper.imageFrame.value(), QRectF(250, 0, 300, 600));
    EXPECT_EQ(cropper.cropRect.value(), QRectF(310, 210, 180, 180));
    cropper.cancelCrop();
    EXPECT_FALSE(cropper.showCropper);
    EXPECT_EQ(userWallpapers.runningUploads, 0);
}

TEST_F(WallpapersTest, APictureThatDidNotArriveIsSentWhenItIsChosen) {
    PersonalizeView &view = openWith({builtIn("Audio1x1Widget", 1)});
    view.cropper.setViewSize({800, 600});
    view.cropPictures({QUrl::fromLocalFile(picked("a.png"))});
    hub.setReceiverActive(ReceiverType::usb, false);
    settle();
    view.cropper.saveCrop();
    settle();

    EXPECT_EQ(userWallpapers.runningUploads, 0);
    EXPECT_EQ(ownLabels(), "a");
    EXPECT_EQ(stored().bgImage, "prism");

    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    view.selectWallpaper(wallpaperFileName(userId, "a"));
    EXPECT_EQ(stored().bgImage, "prism") << "not before the device has it";
    takePicture("a");
    EXPECT_EQ(stored().bgImage, "a");
}

TEST_F(WallpapersTest, AnotherProfileDoesNotGetTheUpload) {
    crop({picked("a.png")}).saveCrop();
    settle();
    profilePush.syncDummyData("Paul", [](bool) {});
    takePicture("a");

    EXPECT_EQ(userWallpapers.runningUploads, 0);
    // Reads the row of the profile that is current at the end, not of the one that began the
    // upload.
    EXPECT_EQ(tables.personalize.fetchPersonalizeData(*constants.currentUserId())->bgImage, "prism");
}

TEST_F(WallpapersTest, TenAreEnoughAndOnlyTheUsersOwnCanBeDeleted) {
    for (const char *name : {"a", "b", "c", "d"})
        picture().save(pathOf(name));
    PersonalizeView &view = openWith({builtIn("Audio1x1Widget", 1)}, "b");
    int dialogs = 0;
    QObject::connect(&view, &PersonalizeView::picturesWanted, [&] { ++dialogs; });
    view.addWallpapersFromPC();
    EXPECT_EQ(personalize.toast.toastMessage.value(), "Max 10 wallpapers. Replace one to add new.");

    // Only the last name is one of the user's own pictures, so a single message goes out, listing
    // the three that are left. As b was the background, prism takes its place.
    for (const QString &name : {QString("prism"), QString("../VelmoraDataBase.db"), wallpaperFileName(userId, "b")})
        view.deleteWallpaper(name);
    const auto sent = takeSent<ImageAllFileModel>();
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(sent[0].method, "delete");
    EXPECT_EQ(sent[0].imageAllFileData.size(), 3);
    EXPECT_EQ(ownLabels(), "a,c,d");
    EXPECT_EQ(stored().bgImage, "prism");

    view.addWallpapersFromPC();
    EXPECT_EQ(dialogs, 1);
}

TEST_F(WallpapersTest, ABackgroundThatCannotBeReplacedKeepsItsPicture) {
    picture().save(pathOf("a"));
    PersonalizeView &view = openWith({builtIn("Audio1x1Widget", 1)}, "a");
    // Makes the database refuse the new layout. The picture must then stay, because the stored
    // background still refers to it.
    ASSERT_TRUE(db.run("CREATE TRIGGER Refusal BEFORE INSERT ON Layouts BEGIN SELECT RAISE(ABORT, 'no'); END;"));
    view.deleteWallpaper(wallpaperFileName(userId, "a"));
    settle();
    EXPECT_EQ(personalize.toast.toastMessage.value(), "The home screen could not be saved.");
    EXPECT_EQ(ownLabels(), "a");
}

TEST_F(WallpapersTest, WithoutTheDesktopsFileDialogPicturesAreChosenInOurOwn) {
    QDir(folder.path()).mkdir("Holiday");
    // The # has to be escaped in the URL, or it would start a fragment and cut the name short. The
    // suffix in capitals must be accepted as well.
    picked("Holiday/a #1.JPG");
    picked("Holiday/b.png");
    QFile::copy(":/applicationData.json", folder.filePath("Holiday/c.json"));
    PersonalizeView &view = openWith({builtIn("Audio1x1Widget", 1)});
    view.cropper.setViewSize({800, 600});
    TestWindow window(*this);
    window.engine()->rootContext()->setContextProperty("personalize", &view);
    window.showQml("PlainPicturesDialog { folder: 'file://" + folder.path().toUtf8() +
                   "'; onAccepted: files => personalize.cropPictures(files) }");

    for (const char *name : {"Holiday", "a #1.JPG", "b.png", "Open"}) {
        ASSERT_TRUE(QTest::qWaitFor([&] { return window.find(name) != nullptr; }, 30'000)) << name;
        window.click(name);
    }
    EXPECT_FALSE(window.find("c.json"));
    // Both chosen files must reach the cropper, and cancelling the first brings up the second.
    for (int picture = 0; picture < 2; ++picture) {
        settle();
        EXPECT_FALSE(view.cropper.cropRect.value().isEmpty());
        view.cropper.cancelCrop();
    }
}

TEST_F(WallpapersTest, OurOwnFileDialogNamesTheFolderThatItShows) {
    QDir(folder.path()).mkdir("Holiday");
    picked("Holiday/b.png");
    TestWindow window(*this);
    window.showQml("PlainPicturesDialog { folder: 'file://" + folder.path().toUtf8() + "' }");
    ASSERT_TRUE(waitUntil([&] { return window.find("Holiday"); }));
    window.click("Holiday");
    EXPECT_TRUE(waitUntil([&] { return window.find(folder.filePath("Holiday")); }));
}

TEST_F(WallpapersTest, OurOwnFileDialogGoesNoHigherThanTheRoot) {
    TestWindow window(*this);
    window.showQml("PlainPicturesDialog { folder: 'file:///' }");
    window.click("Parent folder");
    EXPECT_EQ(window.rootObject()->property("folder").toUrl(), QUrl("file:///"));
}
