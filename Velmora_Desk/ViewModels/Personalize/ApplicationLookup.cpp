/*
 * Answers questions about an application by going through several sources in a fixed order and
 * taking the first that knows its id. What is costly to gather is kept in `latest` and shared by
 * the name and availability lookups. `syncAvailability` is the one writer: it takes a snapshot on
 * the main thread and leaves the database work to the worker.
 */
#include "ViewModels/Personalize/ApplicationLookup.h"

#include "Hub/SettingsPush.h"
#include "State/ApplicationLists.h"
#include "State/ImageCache.h"
#include "ViewModels/Personalize/WidgetGrid.h"

namespace {

const ApplicationData *withId(const QList<ApplicationData> &applications, qint64 appId) {
    const auto found = std::ranges::find(applications, appId, &ApplicationData::id);
    return found == applications.end() ? nullptr : &*found;
}

} // namespace

QString ApplicationLookup::applicationName(qint64 appId) const {
    for (const auto *list : {&constants.defaultApp, &constants.allSystemInstalledApp})
        if (const ApplicationData *application = withId(*list, appId))
            return application->name;
    if (const auto &added = known().added)
        if (const ApplicationData *application = withId(added->systemAppDetails, appId))
            return application->name;
    return "App " + QString::number(appId);
}

// The catalogue's own picture comes first, then a cached one for this user, then the icon of the
// installed application, and last a general picture.
QUrl ApplicationLookup::loadAppIcon(qint64 appId) const {
    if (const ApplicationData *application = withId(constants.defaultApp, appId))
        return QString("qrc:/images/" + application->iconName + ".svg");

    if (const QUrl url = ImageCache::appIcon(constants.currentUserId().value_or(0), appId); !url.isEmpty())
        return url;

    // Encoded because an icon name may be a path or contain characters that have a meaning in a
    // URL.
    if (const ApplicationData *application = withId(constants.allSystemInstalledApp, appId))
        return QString("image://application/" + QString(QUrl::toPercentEncoding(application->iconName)));
    return QString("qrc:/images/unknown_application.svg");
}

// Outside the catalogue, what is found on this computer outweighs the row: a row saying false
// still gives true if the application is here. The row counts only when nothing can be computed,
// and without a row the answer is false. Of several rows for one id, the last counts.
bool ApplicationLookup::isAppInstalled(qint64 appId, const std::optional<ApplicationDBModel> &rows) const {
    std::optional<bool> stored;
    for (const ApplicationDB &row : rows ? rows->applications : QList<ApplicationDB>())
        if (row.applicationId == appId)
            stored = row.isAvailable;
    if (stored && withId(constants.defaultApp, appId))
        return *stored;
    return computeApplicationAvailability(appId, known().here, known().added).value_or(stored.value_or(false));
}

// Read again once the user, the database or the application lists have changed. The reference is
// good only until the next such reading, so don't keep it.
const ApplicationLookup::Known &ApplicationLookup::known() const {
    const qint64 userId = constants.currentUserId().value_or(0), changeCount = tables.db.changeCount();
    if (!latest || !latest->here.isStill(constants) || latest->userId != userId || latest->changeCount != changeCount)
        latest = {ApplicationsHere(constants), userId, changeCount, tables.systemApps.getByUserId(userId)};
    return *latest;
}

WidgetModel ApplicationLookup::makeAppWidgetModel(qint64 appId, WidgetSize size, bool isDimmed) const {
    return {.widgetId = appId,
            .widgetType = WidgetType::application,
            .view = QVariantMap{{"face", "ApplicationFace"}, {"picture", loadAppIcon(appId)}, {"isDimmed", isDimmed}},
            .size = size,
            .name = applicationName(appId)};
}

void ApplicationLookup::syncAvailability(bool tellsAnyway) {
    const auto userId = constants.currentUserId();
    if (!userId)
        return;
    // The snapshot is taken when this runs, which may be after a search, while the user is the one
    // from the time of the call.
    const auto start = [this, userId, tellsAnyway] {
        worker.post([this, userId, tellsAnyway, here = ApplicationsHere(constants)] {
            tables.db.transaction([&] {
                // A failed store gives false and tells the device nothing. No change without
                // `tellsAnyway` is a success that isn't sent.
                const auto changed = storeAvailability(*userId, here, tables);
                return changed && ((*changed == 0 && !tellsAnyway) || settingsPush.changed("ApplicationData", *userId));
            });
        });
    };
    // Before the first search, every application would seem to be missing.
    constants.defaultApp.isEmpty() ? lists.refresh(start) : start();
}
