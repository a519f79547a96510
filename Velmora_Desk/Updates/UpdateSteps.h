#pragma once

#include "Base/SerialQueue.h"
#include "Models/Updates.h"
#include "Updates/UpdatePanels.h"
#include "Updates/UpdateRun.h"

// Installs one update at a time: runs its updater on a thread that exists only meanwhile, shows what that reports, and
// does what has to follow. Main thread only.
class UpdateSteps : public QObject {
    Q_OBJECT

public:
    struct Needs {
        UpdateRun::Needs run;
        const class InstallationSettings &settings;
        class AppConstants &constants;
        class NavigationManager &navigation;
        class DeviceVersionDBManager &versions;
        class DeviceSync &sync;
    };

    explicit UpdateSteps(const Needs &needs);
    ~UpdateSteps() override { stop(); }

    // Does nothing while another one runs.
    void start(const UpdateProduct &product);
    bool isRunning() const { return run.has_value(); }

    UpdatePanels panels;

Q_SIGNALS:
    void updaterEnded();
    void installed(const UpdateProduct &product);

private:
    void runMacUpdate(const UpdateProduct &product);
    void runMouseUpdate(const UpdateProduct &product);
    void runMtkSocUpdate(const UpdateProduct &product);
    void runSocUpdate(const UpdateProduct &product);
    void runAndroidUpdate(const UpdateProduct &product);
    void recordAndroidVersion(const QString &version);

    // `updater` runs on the thread; `ended` gets its result here.
    void launch(std::function<bool()> updater, std::function<void(bool)> ended);
    // Leaves the last report to be read, then closes the panels and makes way for the next update.
    void finishAfter(
        Clock::Duration pause, const UpdateProduct &product, bool isInstalled, Queue::Job then = [] {});
    void stop();
    StatusCallback statusCallback();
    void returnToDeviceScan();

    const Needs needs;
    Timer finishing;
    std::optional<UpdateRun> run;
    std::optional<SerialQueue> queue;
};
