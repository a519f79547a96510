#include "Models/Widgets.h"

#include <gtest/gtest.h>

TEST(Widgets, AreTheSameByIdentityAndLook) {
    const WidgetModel widget{.widgetId = 5, .widgetType = "appWidget", .name = "Notes"};
    WidgetModel changed = widget;
    changed.widgetId = 6;
    changed.widgetType = "rapidWidget";
    EXPECT_EQ(changed, widget);
    changed.categoryId = 1;
    EXPECT_NE(changed, widget);
    EXPECT_NE((WidgetModel{.widgetId = 5, .widgetType = "appWidget", .name = "Notes"}), widget);
}

TEST(Widgets, TellAUsersWallpaperFromABuiltInOne) {
    const auto decoded = fromLine<WallpaperModel>(R"({"isDefault":true,"imageLable":"Prism","imageName":"prism"})");
    ASSERT_TRUE(decoded);
    WallpaperModel wallpaper{.isDefault = true, .imageLable = "Prism", .imageName = "prism"};
    EXPECT_EQ(*decoded, wallpaper);
    wallpaper.nsWallpaper = QImage(1, 1, QImage::Format_RGB32);
    EXPECT_NE(*decoded, wallpaper);
}
