#include "Updates/DeviceApp/DeviceAppUpdate.h"

#include "Base/Log.h"
#include "Link/UsbCentralManager.h"
#include "Platform/Files/Places.h"
#include "Platform/Network/Download.h"
#include "Updates/WorkFolder.h"

namespace {

constexpr auto androidAppId = "com.quelbrin.velmora";

}

bool downloadAndSendApk(UpdateRun &run, const UpdateProduct &product, const StatusCallback &statusCallback) {
    try {
        const QString folder = Places::dataFolder() + "/ZentrikApps", package = folder + '/' + androidAppId + ".apk";
        makeEmptyFolder(folder);
        const QUrl url(product.downloadUrl, QUrl::StrictMode);
        if (const QString error = Web::download(url, package, run.stopToken()).error; !error.isEmpty())
            throw UpdateError{error};

        statusCallback("Updating...", "Updating the Velmora Please don't disconnect the wire");
        return run.await([=, &link = run.needs.link](const auto &done) {
            link.usbManager.sendApk(package, product.version, product.lastModified, done);
        });
    } catch (const UpdateError &error) {
        logLine("#####-----ForceUpdateDialogView----❌ APK update failed: ", error.description);
        return false;
    }
}
