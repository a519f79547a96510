#include "Models/Images.h"
#include "support/ExpectToSpeak.h"

TEST(Images, SpeakTheLinesOfTheDevice) {
    expectToSpeak<ImageFileModel>(
        R"({"method":"create","dataType":"ImageFileData","imageFileData":{"userId":1,"imageLength":9,"imageType":"wallpaper",)"
        R"("wallpaper":{"imageName":"Dune"},"appIcon":{"appId":0,"appName":"","imageName":""}}})");
    expectToSpeak<ImageReceivedModel>(R"({"method":"update","dataType":"ImageReceivedData","imageReceivedData":)"
                                      R"({"imageSyncDone":true,"imageType":"appIcon","imageName":"1-appIcon-5.png"}})");
    expectToSpeak<ApkFileModel>(R"({"method":"create","dataType":"ApkFileData",)"
                                R"("apkFileData":{"apkLength":9,"currentVersion":"2.0"}})");
}

TEST(Images, AreAnnouncedByTheNameOfTheirFile) {
    const struct {
        const char *fileName, *imageType, *wallpaper;
        qint64 appId;
        const char *icon;
    } cases[] = {
        {"7-wallpaper-Sunset_Glow.png", "wallpaper", "Sunset_Glow", 0, ""},
        {"7-wallpaper-7-wallpaper-a.b.PNG", "wallpaper", "a.b", 0, ""},
        {"7-appIcon-1005.png", "appIcon", "", 1005, "7_1005.png"},
        {"7-appIcon--3.Png", "appIcon", "", -3, "7_-3.png"},
    };
    for (const auto &[fileName, imageType, wallpaper, appId, icon] : cases) {
        const auto header = imageHeader(7, fileName, 12);
        ASSERT_TRUE(header) << fileName;
        EXPECT_EQ(toLine(*header), toLine(ImageFileData{7, 12, imageType, {wallpaper}, {appId, "", icon}}));
    }
    for (const char *fileName : {"71-wallpaper-Dune.png", "7-wallpaper-Dune.jpg", "7-Wallpaper-Dune.png",
                                 "7-appIcon-x.png", "7-appIcon-.png", "7-appIcon-5", "7_5.png"})
        EXPECT_FALSE(imageHeader(7, fileName, 12)) << fileName;
}

TEST(Images, AreStoredInTheirFolderOnly) {
    const auto wallpaper = [](const QString &name) {
        return storedImageName({.userId = 1, .imageType = "wallpaper", .wallpaper = {name}});
    };
    EXPECT_EQ(storedImageName({.userId = 1, .imageType = "appIcon", .appIcon = {5, "", "../1_5.png"}}),
              "1-appIcon-5.png");
    EXPECT_EQ(wallpaper("Dune v2.1"), "1-wallpaper-Dune v2.1.png");
    EXPECT_EQ(wallpaper(""), "1-wallpaper-wallpaper.png");
    for (const QString &name : QStringList{"x/../../y", "/etc/x", "..", QString("a") + QChar::Null, QString(201, 'x')})
        EXPECT_FALSE(wallpaper(name)) << name.toStdString();
}
