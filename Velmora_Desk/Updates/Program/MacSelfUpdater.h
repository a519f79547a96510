#pragma once

#include "Updates/UpdateRun.h"

class QUrl;
class WorkFolder;

// Replaces the bundle that this program runs from by the one in a signed image, and starts it. The image is an archive
// with a bundle at its top; its signature lies at its address with ".minisig" added.
class MacSelfUpdater {
public:
    // `installed` is the running bundle, empty without one. `publicKey` is the maker's, as minisign prints it.
    // `startArguments` are asked for on the main thread, when the new copy is started.
    MacSelfUpdater(UpdateRun &run, const QString &installed, const QString &publicKey,
                   std::function<QStringList()> startArguments, StatusCallback statusCallback, LogCallback logCallback);

    // When all goes well, the new copy ends this program. Returns when it does so, or the update has failed.
    void update();
    // False when the new copy has been found not to run on this computer.
    bool isNewVersionFit() const { return isFit; }

    // Why that bundle can't be replaced, in words for the person; empty when it can.
    static QString obstacleTo(const QString &installed, const QString &publicKey);

    // Removes what updates have left beside the bundle, unless that may be needed yet.
    static void removeStagedCopies(const QString &installed);

private:
    void install(const QUrl &url);
    QString download(const QUrl &url, const WorkFolder &folder);
    void verifySignature(QUrl url, const QString &image);
    void mountImage(const QString &image, const WorkFolder &mountPoint);
    QString findAppBundle(const WorkFolder &mountPoint);
    void replaceInstalledApp(const QString &bundle);
    static void copy(const QString &from, const QString &to);
    void tryOut(const QString &bundle, const QString &workingDirectory);
    void relaunchApp();

    UpdateRun &run;
    const QString installed, publicKey;
    const std::function<QStringList()> startArguments;
    const StatusCallback statusCallback;
    const LogCallback logCallback;
    bool isFit = true;
};
