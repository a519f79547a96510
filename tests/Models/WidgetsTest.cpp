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

TEST(Widgets, ShowWhetherTheSoundIsMuted) {
    EXPECT_EQ(
        toLine(audioWidgetState(true)),
        R"({"method":"create","dataType":"WidgetShortcutsData","widgetShortcuts":[{"id":1,"name":"Audio1x1Widget",)"
        R"("type":"widget","isEnabled":true,"unSelectedIconName":"audio_img","selectedIconName":"audio_selected",)"
        R"("clickType":"change","windows":"VOLUMEMUTE","mac":"Option+Cmd+V"}]})");
}
