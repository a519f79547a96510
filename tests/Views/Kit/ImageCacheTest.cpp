/*
 * Saves pictures under several naming schemes and checks which file the image cache finds for a
 * wallpaper name or for the numbers of an icon.
 */
#include "Views/Kit/ImageCache.h"
#include "Platform/Files/ImageFolder.h"

#include <gtest/gtest.h>

TEST(ImageCacheTest, FindsThePicturesOfTheImageFolderByTheirSeveralNames) {
    for (const char *name : {"1-wallpaper-sunset.png", "beach.png", "2-appIcon-1005.png", "2_1005.png", "2_7.png"})
        saveImageToSoftwareFolder("picture", name);
    const ImageCache images;
    // "sunset.jpg" finds "1-wallpaper-sunset.png", so prefix and ending may differ. A bare ending,
    // an unknown name or a path finds nothing.
    for (const auto &[name, fileName] : {std::pair{"beach", "beach.png"},
                                         {"beach.png", "beach.png"},
                                         {"sunset.jpg", "1-wallpaper-sunset.png"},
                                         {"", ""},
                                         {".png", ""},
                                         {"mountain", ""},
                                         {"../qb_files/beach", ""}})
        EXPECT_EQ(images.wallpaper(name, 1).fileName(), fileName) << name;
    // "2_1005.png" would fit as well; the name with "appIcon" goes first.
    EXPECT_EQ(images.appIcon(2, 1005, 1).fileName(), "2-appIcon-1005.png");
    EXPECT_EQ(images.appIcon(2, 7, 1).fileName(), "2_7.png");
    EXPECT_EQ(images.appIcon(3, 7, 1), QUrl());
    EXPECT_NE(images.source("beach.png", 1), images.source("beach.png", 2)) << "a new picture would not be seen";
}
