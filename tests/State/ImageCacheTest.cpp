/*
 * Checks which stored file answers for an app's icon, and that a picture's address changes with
 * its second argument.
 */
#include "State/ImageCache.h"
#include "Platform/Files/ImageFolder.h"

#include <gtest/gtest.h>

TEST(ImageCacheTest, FindsThePicturesOfTheImageFolderByTheirSeveralNames) {
    for (const char *name : {"beach.png", "2-appIcon-1005.png", "2_1005.png", "2_7.png"})
        saveImageToSoftwareFolder("picture", name);
    // Both name patterns exist for 1005, and the longer one wins.
    EXPECT_EQ(ImageCache::appIcon(2, 1005).fileName(), "2-appIcon-1005.png");
    EXPECT_EQ(ImageCache::appIcon(2, 7).fileName(), "2_7.png");
    EXPECT_EQ(ImageCache::appIcon(3, 7), QUrl());
    const ImageCache images;
    EXPECT_NE(images.source("beach.png", 1), images.source("beach.png", 2)) << "a new picture would not be seen";
}
