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
    DeviceImages::Done answer; // of the link
    DeviceImages images{hub, main,
                        [this](const ImageFileData &, const QString &, DeviceImages::Done done) { answer = done; }};
};

TEST_F(DeviceImagesTest, OtherMessagesWaitForAPictureAndLeaveBeforeItsSenderHears) {
    std::optional<bool> stored;
    qsizetype sentBefore = 0;
    const auto send = [&] {
        images.sendImageToDevice({}, "/picture.png", [&](bool isStored) {
            stored = isStored;
            sentBefore = sent.size();
        });
        settle();
    };
    send();
    EXPECT_EQ(stored, false) << "without a device";

    stored.reset();
    connectDevice();
    send();
    hub.sendDataToDevice("{}");
    EXPECT_TRUE(sent.isEmpty());
    answer(true);
    EXPECT_FALSE(stored) << "only on the main thread";
    settle();
    EXPECT_EQ(stored, true);
    EXPECT_EQ(sentBefore, 1);
}

TEST_F(DeviceImagesTest, ListsThePicturesOfOneUser) {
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
