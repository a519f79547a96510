/*
 * Registers pictures of the update card, the panels of a running update and the screen about the
 * product. offering() brings the program home, lets the device report its versions and then offers
 * one product for each platform given. It returns the panels, on which the entries set a stage, so
 * that no update is really loaded or flashed. about() does the same with no products and opens the
 * screen, whose fields the entries set directly.
 */
#include "screens/Stage.h"
#include "support/TestUpdates.h"
#include "Updates/ChipLoader.h"
#include "Updates/MediaTek/MtkFlasher.h"
#include "Views/About/AboutProductScreen.h"

namespace {

// At home, with a card that offers these.
UpdatePanels &offering(Stage &stage, const QStringList &platforms) {
    TestProgram &program = stage.program;
    program.startAtHome();
    // The report has to be taken in before the offer is made, hence the settle() between them.
    program.device.sendLine(TestUpdates::versionReport());
    settle();
    QList<UpdateProduct> products;
    for (const QString &platform : platforms)
        products += UpdateProduct{.platform = platform,
                                  .version = "2.4.1",
                                  .whatsNew = {"Smoother scrolling on glass", "Wakes up faster after a long night"},
                                  .lastModified = "14 March 2026"};
    program.updates.offer({products});
    return program.updates.steps.panels;
}

// The empty list still makes an offer, but one without any product.
AboutProductScreen &about(Stage &stage) {
    offering(stage, {});
    return stage.program.openMenu<AboutProductScreen>("About product");
}

const Pictures pictures = {
    {"UpdateCard", [](Stage &stage) { offering(stage, {"android_RK"}); }},
    {"UpdateCard-sequence",
     [](Stage &stage) {
         offering(stage, {"mac", "mouse", "soc"});
     }},
    {"UpdateCard-unfinished",
     [](Stage &stage) {
         offering(stage, {"soc"});
         // Unplugged, and given a second to notice, before the same product is marked as begun and
         // offered again.
         stage.program.device.unplug();
         stage.program.clock.advance(std::chrono::seconds(1));
         UpdateCenter &updates = stage.program.updates;
         // The text is repeated 30 times with a comma after each, so the split gives 31 lines, the
         // last of them empty. That makes the list of news far longer than the card usually gets.
         const PendingUpdates offered{
             {{.platform = "soc",
               .version = "2.4.1",
               .whatsNew = QStringList(QString("Smoother scrolling on glass,").repeated(30).split(',')),
               .lastModified = "14 March 2026"}}};
         // Marked as begun before the offer, so that the offer already finds it unfinished.
         updates.steps.unfinished.begin(offered.products[0], {});
         updates.offer(offered);
     }},
    {"UpdatePanel-downloading",
     [](Stage &stage) {
         offering(stage, {"soc"})
             .applyUpdaterStatus(UpdateStage::downloading, "Downloading the latest SOC update... 45% completed");
     }},
    {"UpdatePanel-usb", [](Stage &stage) { offering(stage, {"soc"}).requireUsb(); }},
    {"UpdatePanel-failed",
     [](Stage &stage) { offering(stage, {"soc"}).applyUpdaterStatus(UpdateStage::failed, ChipLoader::otherIsThere); }},
    {"UpdatePanel-waiting",
     [](Stage &stage) { offering(stage, {"soc_MT"}).applyMtkProgress(MtkStage::waitingForDevice, {}, -1); }},
    {"UpdatePanel-flashing",
     [](Stage &stage) {
         // Progress is a fraction here, so 0.456 stands for 45.6 percent; the entry that waits for
         // the device passes -1, as it has none.
         offering(stage, {"soc_MT"})
             .applyMtkProgress(MtkStage::flashing, "Updating device… don’t disconnect the cable", 0.456);
         // Set after the progress, so that the progress can't replace it.
         stage.program.updates.steps.panels.notice =
             "The device is being updated. Velmora Desk quits when that is done.";
     }},
    {"AboutProductScreen", [](Stage &stage) { about(stage); }},
    {"AboutProductScreen-loading", [](Stage &stage) { about(stage).isLoading = true; }},
    {"AboutProductScreen-upToDate", [](Stage &stage) { about(stage).showNoUpdateDialog = true; }},
    {"AboutProductScreen-unknown",
     [](Stage &stage) {
         // The list of doubts is filled in before the dialog is shown.
         AboutProductScreen &screen = about(stage);
         screen.doubts = "Your Velmora has not told enough to check these: Device, Device App, Mouse.";
         screen.showNoUpdateDialog = true;
     }},
    {"AboutProductScreen-notChecked",
     [](Stage &stage) {
         about(stage).checkFailure = "There is no address to ask: the setting updateManifestAddress is empty.";
     }},
    {"AboutProductScreen-offline", [](Stage &stage) { about(stage).showInternetDialog = true; }},
};

} // namespace
