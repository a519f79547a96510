/*
 * Follows pictures from being kept to arriving at the device. The link is replaced by a function
 * that stores the header and the callback, so a test decides when and how a transfer ends by
 * calling answer. Messages sent through the hub meanwhile wait, and the result is delivered on the
 * main queue, which settle() runs.
 */
#include "Hub/DeviceImages.h"
#include "Base/MainQueue.h"
#include "Platform/Files/ImageFolder.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

class DeviceImagesTest : public testing::Test {
protected:
    void connectDevice() {
        hub.setReceiverActive(ReceiverType::usb, true);
        settle();
    }

    CapturedLog log;
    MainQueue main;
    QList<QByteArray> sent;
    DataCentralManager hub{main, [this](const QByteArray &text) { sent += text; }};
    std::function<void(bool isStored)> answer; // of the link
    ImageFileData header;
    DeviceImages images{hub, main, [this](const ImageFileData &given, const QString &, auto done) {
                            header = given;
                            answer = done;
                        }};
};

TEST_F(DeviceImagesTest, OtherMessagesWaitForAPictureThatIsDueUntilItHasArrived) {
    using Result = DeviceImages::Result;
    std::optional<Result> result;
    qsizetype sentBefore = 0;
    const DeviceImages::Done done = [&](Result given) {
        result = given;
        sentBefore = sent.size();
    };
    int told = 0;
    QObject::connect(&images, &DeviceImages::postponed, [&] { ++told; });
    const QString file = wallpaperFileName(3, "Beach");

    images.keepAndSend({.userId = 3, .imageType = "wallpaper", .wallpaper = {"Beach"}}, "bytes", done);
    settle();
    EXPECT_EQ(result, Result::Due) << "without a device";
    EXPECT_EQ(told, 1);

    connectDevice();
    images.sendAllDue();
    // A failed transfer leaves the picture due, so that it can be sent again.
    answer(false);
    EXPECT_TRUE(images.isDue(file));
    images.sendDue(file, done);
    // Held back by the transfer under way, so sent stays empty until the link answers.
    hub.sendDataToDevice("{}");
    EXPECT_EQ(header.imageLength, 5);
    EXPECT_TRUE(sent.isEmpty());
    result.reset();
    answer(true);
    EXPECT_FALSE(result) << "only on the main thread";
    settle();
    EXPECT_EQ(result, Result::Arrived);
    // The waiting message had already left when done was called with the result.
    EXPECT_EQ(sentBefore, 1);
    EXPECT_FALSE(images.isDue(file));
    EXPECT_EQ(told, 1);

    // Cleared so that a new transfer would show. Nothing is due any more, and a name that leads
    // out of the folder is refused before the link is used.
    answer = nullptr;
    images.sendAllDue();
    images.keepAndSend({.userId = 3, .imageType = "wallpaper", .wallpaper = {"../Beach"}}, "bytes", done);
    settle();
    EXPECT_EQ(result, Result::NotKept);
    EXPECT_FALSE(answer);
}

TEST_F(DeviceImagesTest, ListsThePicturesOfOneUser) {
    // 31 begins with a 3 as well, so the whole number has to match; notes.txt doesn't have the
    // form of a picture's name.
    for (const char *file : {"3-wallpaper-Beach.png", "3-appIcon-17.png", "31-wallpaper-Hills.png", "notes.txt"})
        ASSERT_TRUE(saveImageToSoftwareFolder("bytes", file));
    EXPECT_FALSE(saveImageToSoftwareFolder("bytes", "../3-wallpaper-Beach.png"));
    connectDevice();
    images.sendImageAllFileDataFromQbFiles(3, "delete");
    EXPECT_EQ(sent,
              QList<QByteArray>({R"({"method":"delete","dataType":"ImageAllFileData","imageAllFileData":[)"
                                 R"({"userId":3,"imageLength":5,"imageType":"appIcon","wallpaper":{"imageName":""},)"
                                 R"("appIcon":{"appId":17,"appName":"","imageName":"3_17.png"}},)"
                                 R"({"userId":3,"imageLength":5,"imageType":"wallpaper",)"
                                 R"("wallpaper":{"imageName":"Beach"},)"
                                 R"("appIcon":{"appId":0,"appName":"","imageName":""}}]})"}));
}
