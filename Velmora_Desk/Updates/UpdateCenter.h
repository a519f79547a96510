#pragma once

#include "Updates/Offer/ManifestFetch.h"
#include "Updates/Offer/PendingUpdates.h"
#include "Updates/UpdateSteps.h"

#include <QVariantMap>

// What the update dialog offers: it asks what has been published, keeps the list of what applies, and has the first of
// it installed. It outlives every screen, and so does a running update. Main thread only.
class UpdateCenter : public QObject {
    Q_OBJECT
    Q_PROPERTY(QObject *panels READ panels CONSTANT)

    PUBLISHED(bool, isShowingAnything, false)
    // Of the first pending update; empty without one.
    PUBLISHED(QVariantMap, card)

public:
    enum class CheckResult { pending, upToDate, failed };

    explicit UpdateCenter(const UpdateSteps::Needs &needs);

    // The dialog's screen has come or gone. While it is there, updates are looked for without being asked.
    void appear();
    void disappear();

    // Ends with `checkCompleted`; of checks that overlap only the last does.
    void checkForUpdates();
    // Makes these the pending updates; the card shows the first.
    void offer(const QList<UpdateProduct> &updates);
    const QList<UpdateProduct> &pendingUpdates() const { return pending; }
    InstalledVersions installedVersions() const;

    // Installs the first pending update, unless one runs.
    Q_INVOKABLE void performUpdate();
    // Until the next check.
    Q_INVOKABLE void skip() { offer({}); }

    QObject *panels() { return &steps.panels; }
    UpdateSteps steps;

Q_SIGNALS:
    void checkCompleted(UpdateCenter::CheckResult result);

private:
    const UpdateSteps::Needs needs;
    ManifestFetch manifest;
    QList<UpdateProduct> pending;
    bool isHosted = false;
};
