#pragma once

#include "Base/Listeners.h"
#include "Updates/Offer/ManifestFetch.h"
#include "Updates/UpdateSteps.h"

#include <QVariantMap>

// What the update dialog offers: it asks what has been published, keeps the list of what applies, and has the first of
// it installed. It outlives every screen, and so does a running update. Main thread only.
class UpdateCenter : public QObject {
    Q_OBJECT
    Q_PROPERTY(QObject *panels READ panels CONSTANT)

    PUBLISHED(bool, isShowingAnything, false)
    // Describes the first pending update; empty without one.
    PUBLISHED(QVariantMap, card)

public:
    enum class CheckResult { pending, upToDate, failed };

    explicit UpdateCenter(const UpdateSteps::Needs &needs);

    // Once, when the screens are there: goes on with a flash that has outlived the program, or else clears away what a
    // sudden end has left.
    void resume();

    // The dialog's screen has come or gone. While it is there, updates are looked for without being asked.
    void appear();
    void disappear();

    // Ends with `checkCompleted`; of checks that overlap only the last does.
    void checkForUpdates();
    // Makes these the pending updates; the card shows the first.
    void offer(const PendingUpdates &updates);
    const QList<UpdateProduct> &pendingUpdates() const { return pending.products; }
    InstalledVersions installedVersions() const;

    // Installs the first pending update, unless one runs.
    Q_INVOKABLE void performUpdate();
    // Offers nothing until the next check; an unfinished flash comes back when its device does.
    Q_INVOKABLE void skip();

    QObject *panels() { return &steps.panels; }
    UpdateSteps steps;

Q_SIGNALS:
    // `reason`: in words for the person, why it has failed or nothing that is new can be installed, and what could not
    // be checked.
    void checkCompleted(UpdateCenter::CheckResult result, const QString &reason);

private:
    void followMouse(std::optional<bool> isInBootloader);
    void finishCheck(const std::optional<UpdateManifest> &published, const QString &error);
    void offerWhatIsNew();
    void failCheck(const QString &reason);
    void followUnfinishedFlash();
    void offerUnfinishedFlash();
    bool isFinishing(const UpdateProduct &product) const;
    QString noticeOn(const UpdateProduct &product) const;

    // What was installed, and on which device, if that said who it is. It has yet to tell its new version.
    struct Fresh {
        QString version, device;
        Clock::Duration restarted{}; // by then
    };
    bool isForThisDevice(const Fresh &update) const;
    bool isInstalled(const UpdateProduct &product) const;

    const UpdateSteps::Needs needs;
    ManifestFetch manifest;
    int latestCheck = 0;
    bool hasCheckFailed = false;
    Timer secondCheck;
    bool isMouseInBootloader = false; // at that check
    QList<UpdateProduct> products;    // that were published then
    PendingUpdates pending;
    QHash<Component, Fresh> fresh;
    bool isHosted = false;
    Subscription busChanges;
    Timer unfinishedOffer;
    QSet<int> skippedLoaders; // that waited there when the person had enough of it
};
