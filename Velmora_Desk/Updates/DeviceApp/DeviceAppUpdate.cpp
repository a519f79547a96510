#include "Updates/DeviceApp/DeviceAppUpdate.h"

#include "Base/Log.h"
#include "Link/UsbCentralManager.h"
#include "Platform/Files/Archive.h"
#include "Platform/Files/Places.h"
#include "Updates/WorkFolder.h"

namespace {

constexpr auto androidAppId = "com.quelbrin.velmora";

}

bool downloadAndSendApk(UpdateRun &run, const StatusCallback &statusCallback) {
    try {
        const QString folder = Places::dataFolder() + "/ZentrikApps", package = folder + '/' + androidAppId + ".apk";
        makeEmptyFolder(folder);
        if (const QString error = run.download(package).error; !error.isEmpty())
            throw UpdateError{error};
        if (!isInArchive("AndroidManifest.xml", package))
            throw UpdateError{"what the server sent is no package for the device"};

        run.requireSameDevice();
        run.beginWriting(); // the device would take what the next connection says for the rest of the package
        statusCallback(UpdateStage::updating, "Updating the Velmora Please don't disconnect the wire");
        const bool isSent = run.await([&](const auto &done) {
            run.needs.link.usbManager.sendApk(package, run.product.version, run.product.lastModified, done);
        });
        if (!isSent)
            throw UpdateError{"The package did not reach the device."};
        return true;
    } catch (const UpdateError &error) {
        logLine("#####-----ForceUpdateDialogView----❌ APK update failed: ", error.description);
        statusCallback(UpdateStage::failed, error.description);
        return false;
    }
}
