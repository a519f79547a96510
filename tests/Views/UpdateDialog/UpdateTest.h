#pragma once

#include "support/TestUpdates.h"
#include "Views/ScreenTest.h"

#include <gmock/gmock.h>

#include <QDirIterator>
#include <QRegularExpression>

using namespace TestUpdates;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

// A base class of its own, since the server must listen before the settings can name its address.
struct Publisher {
    QVariantMap withManifests(QVariantMap settings) const {
        settings["updateManifestAddress"] = server.address("/manifest");
        settings["versionManifestAddress"] = server.address("/versions");
        return settings;
    }

    WebServer server;
};

// The program at home, with a maker who publishes updates.
class UpdateTest : protected Publisher, public ScreenTest {
protected:
    explicit UpdateTest(const QVariantMap &own = {}) : ScreenTest(withManifests(own)) {}

    // Publishes these updates, and waits until the card offers them.
    void offer(const QStringList &platforms, const QByteArray &firmwareName = "RK") {
        startAtHome();
        publish(server, platforms);
        device.sendLine(versionReport(firmwareName));
        ASSERT_TRUE(waitUntil([&] { return pending().size() == platforms.size(); }));
    }

    // Does what makes the program look for updates, and waits until it has.
    void awaitCheck(const std::function<void()> &cause) {
        bool isChecked = false;
        const QObject watcher;
        QObject::connect(&updates, &UpdateCenter::checkCompleted, &watcher, [&] { isChecked = true; });
        cause();
        ASSERT_TRUE(waitUntil([&] { return isChecked; }));
    }

    QStringList pending() const {
        QStringList platforms;
        for (const UpdateProduct &product : updates.pendingUpdates())
            platforms += product.platform;
        return platforms;
    }

    // The person presses UPDATE.
    void begin() {
        shown.clear();
        hasEnded = false;
        updates.performUpdate();
    }
    void awaitUpdater() {
        ASSERT_TRUE(waitUntil([&] { return hasEnded; }));
    }
    // Waits until the dialog is ready for the next update.
    void finish() {
        awaitUpdater();
        device.sendLine("HEARTBEAT_FROM_ANDROID");
        clock.advance(2s);
        EXPECT_FALSE(panels.isAnyShown);
    }
    void update() {
        begin();
        finish();
    }

    // The flash of a chip has failed, and is repeated when 9.1 is out, but can't be had. Returns the version that is
    // noted.
    QString versionAfterRepeat(const QString &platform) {
        publish(server, {platform}, "9.1");
        device.unplug();
        clock.advance(10s);
        EXPECT_TRUE(waitUntil([&] { return updates.card.value()["version"].toString() == "9.1"; }));
        update();
        return tables.deviceVersions.fetchVersions(*constants.currentUserId())->firmwareVersion;
    }

    // Both also while an update is at work.
    void loseDevice() {
        device.unplug();
        ASSERT_TRUE(waitUntil([&] { return !link.isConnected(); }));
    }
    void awaitConnectionOf(const QByteArray &identity) {
        ASSERT_TRUE(waitUntil([&] {
            clock.pass(10ms);
            device.sendLine(R"({"method":"update","dataType":"DeviceIdentity","deviceIdentity":")" + identity + "\"}");
            return link.isConnected();
        }));
    }

    // The person quits. Returns whether the program would end now.
    bool quit() {
        QObject::connect(&quitting, &Quitting::due, [this] { isQuitDue = true; });
        quitting.request();
        return isQuitDue;
    }
    bool isQuitDue = false;

    // What the card says besides the versions.
    QString notice() const { return updates.card.value()["notice"].toString(); }
    bool hasWorkFiles() const {
        return QDirIterator(data + "/Updating", QDir::Files, QDirIterator::Subdirectories).hasNext();
    }

    bool isAtDeviceScan() const { return navigation.path() == QList{ScreenType::bluetoothScan}; }
    // With which arguments the vendor's tool was run, without the folders.
    QList<QByteArray> calls() const {
        return QString(contentOf(data + "/calls"))
            .remove(QRegularExpression("/[^ ,\n]*/"))
            .toUtf8()
            .trimmed()
            .split('\n');
    }
    void touch(const QString &name) { QFile(data + '/' + name).open(QFile::WriteOnly); }

    const QString data = Places::dataFolder();
    UpdatePanels &panels = updates.steps.panels;
    QStringList shown; // the titles of the panels, one after another

private:
    QPropertyNotifier note(QProperty<QString> &title) {
        return title.addNotifier([&] { shown += title; });
    }

    const QPropertyNotifier titles[2] = {note(panels.updatingMessage), note(panels.mtkTitle)};
    bool hasEnded = false;
    const QMetaObject::Connection end =
        QObject::connect(&updates.steps, &UpdateSteps::updaterEnded, [this] { hasEnded = true; });
};
