#include "ViewModels/Applications/ApplicationAdder.h"

#include "Hub/DeviceImages.h"
#include "Hub/SettingsPush.h"
#include "Persistence/Tables.h"
#include "Platform/Files/ImageFolder.h"
#include "Platform/Programs/ApplicationIcon.h"
#include "ViewModels/Applications/ApplicationShortcuts.h"
#include "ViewModels/Personalize/PersonalizeViewModel.h"

#include <QPainter>

namespace {

constexpr auto name = "#####----AppApplicationDialog----";
constexpr int iconSize = 128;
constexpr auto shortestWait = 500ms;

// The icon as a square picture, whatever its own shape. Empty when it can't be made.
QByteArray iconAsPng(const QString &iconName) {
    const QImage icon =
        applicationIcon(iconName, iconSize).scaled(iconSize, iconSize, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    QImage square(iconSize, iconSize, QImage::Format_ARGB32);
    square.fill(Qt::transparent);
    QPainter(&square).drawImage((iconSize - icon.width()) / 2, (iconSize - icon.height()) / 2, icon);
    return icon.isNull() ? QByteArray() : pngData(square);
}

} // namespace

std::optional<QSet<qint64>> ApplicationAdder::addedAppIds(qint64 userId) const {
    const auto rows = needs.tables.applications.fetchApplications(userId);
    if (!rows)
        return std::nullopt;
    QSet<qint64> ids;
    for (const ApplicationDB &row : rows->applications)
        ids += row.applicationId;
    return ids;
}

bool ApplicationAdder::addApplication(const ApplicationData &application, bool isOther, qint64 userId,
                                      std::function<void()> done) {
    const auto added = addedAppIds(userId);
    if (!added || added->contains(application.id))
        return false;
    const ApplicationDB row{
        .isAvailable = true, .applicationId = application.id, .shortCuts = defaultShortcuts(application)};
    if (!needs.tables.db.transaction([&] {
            return needs.tables.users.getUserById(userId) && needs.tables.applications.upsertApplication(row, userId) &&
                   (!isOther || saveSystemApplication(application, userId));
        })) {
        logLine(name, "❌ Failed to add application ", application.id);
        return false;
    }

    const auto finishAddingApplication = [this, userId, appId = application.id, done] {
        if (needs.constants.currentUserId() == userId)
            needs.personalize.placeAddedApplication(appId);
        else // the home screen that is shown is somebody else's
            needs.settingsPush.changed("ApplicationData", userId);
        done();
    };
    if (isOther)
        uploadApplicationIcon(application, userId, finishAddingApplication);
    else
        pause = needs.clock.after(shortestWait, needs.main, finishAddingApplication);
    return true;
}

void ApplicationAdder::uploadApplicationIcon(const ApplicationData &application, qint64 userId,
                                             std::function<void()> done) {
    needs.worker.post([this, application, userId, done] {
        const ImageFileData header{
            .userId = userId,
            .imageType = "appIcon",
            .appIcon = {application.id, application.name, sentAppIconName(userId, application.id)}};
        needs.images.keepAndSend(header, iconAsPng(application.iconName), [done](DeviceImages::Result) { done(); });
        // The device learns its name here, behind the icon: messages wait for a picture that is on its way. A list that
        // the device has sent since doesn't have the name.
        needs.tables.db.transaction([&] {
            return saveSystemApplication(application, userId) && needs.settingsPush.changed("SystemAppData", userId);
        });
    });
}

bool ApplicationAdder::saveSystemApplication(const ApplicationData &application, qint64 userId) {
    return needs.tables.systemApps.insertNewApps(userId, {{.id = application.id,
                                                           .name = application.name,
                                                           .iconName = appIconFileName(userId, application.id),
                                                           .iconPath = application.name}});
}
