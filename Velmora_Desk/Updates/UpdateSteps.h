#pragma once

#include "Base/SerialQueue.h"
#include "Platform/Network/Reachability.h"
#include "State/InstallationSettings.h"
#include "Updates/Offer/PendingUpdates.h"
#include "Updates/UpdatePanels.h"
#include "Updates/UpdateRun.h"

// Installs one update at a time: runs its updater on a thread that exists only meanwhile, shows what that reports, and
// does what has to follow. Main thread only.
class UpdateSteps : public QObject {
    Q_OBJECT

public:
    struct Needs {
        UpdateRun::Needs run;
        const InstallationSettings &settings;
        class AppConstants &constants;
        class NavigationManager &navigation;
        class DeviceVersionDBManager &versions;
        Queue &worker;
        const Reachability &reachability;
    };

    explicit UpdateSteps(const Needs &needs);
    ~UpdateSteps() override { stop(); }

    // Why this computer can't install it, in words for the person; empty when it can.
    QString obstacleTo(const UpdateProduct &product) const;

    // This version of the program has failed here: the next checks of this run of the program offer only a later one.
    void giveUp(const QString &version) { unfitVersion = version; }
    // With which the program's new version is started.
    std::function<QStringList()> argumentsForSuccessor = [] { return QStringList(); };

    // Does nothing while another one runs.
    void start(const UpdateProduct &product);
    bool isRunning() const { return run.has_value(); }
    // An update that the device turns out to have ends, unless it has begun to write.
    void callOffIf(const std::function<bool(const UpdateProduct &)> &isInstalled);
    // Whether a flashing tool is at work, perhaps since an earlier process of this program.
    static bool isFlashing();

    // Why the last try to install it has failed; empty when none has.
    QString failureOf(const UpdateProduct &product) const { return tried == product ? failure : QString(); }

    UpdatePanels panels;
    UnfinishedFlash unfinished, unfinishedMouse;

Q_SIGNALS:
    void updaterEnded();
    // `device` is empty if that never said who it is.
    void installed(const QString &platform, const QString &version, const QString &device);
    // An update has ended, whether it was installed or not: the next one can begin.
    void ended();

private:
    void runMacUpdate(const UpdateProduct &product);
    void runMouseUpdate(const UpdateProduct &product);
    void runMtkSocUpdate(const UpdateProduct &product);
    void runSocUpdate(const UpdateProduct &product);
    void runAndroidUpdate(const UpdateProduct &product);
    void recordVersion(const UpdateProduct &product);
    QString bootloaderCommand() const { return needs.settings.text("mouseBootloaderCommand"); }

    // `updater` runs on a thread of its own; `ended` gets its result on the main thread.
    void launch(const UpdateProduct &product, std::function<bool()> updater, std::function<void(bool)> ended);
    // Leaves the last report to be read, then closes the panels and makes way for the next update.
    void finishAfter(
        Clock::Duration pause, const UpdateProduct &product, bool isInstalled, Queue::Job then = [] {});
    void stop();
    StatusCallback statusCallback();
    void show(UpdateStage stage, const QString &message);
    void returnToDeviceScan();

    const Needs needs;
    UpdateProduct tried; // the product that was last to be installed
    QString failure;
    QString unfitVersion; // of the program
    Timer finishing;
    std::optional<UpdateRun> run;
    std::optional<SerialQueue> queue;
};
