#include "Updates/Program/MacSelfUpdater.h"

#include "Base/Text.h"
#include "Platform/Files/Archive.h"
#include "Platform/Files/Bundle.h"
#include "Platform/Programs/Tool.h"
#include "Platform/Session/FirstRun.h"
#include "Platform/Session/SingleInstance.h"
#include "Updates/Offer/Versions.h"
#include "Updates/WorkFolder.h"

#include <QDir>
#include <QProcess>
#include <QStandardPaths>

#include <filesystem>

namespace {

constexpr auto stagingPrefix = ".update-staging-";

namespace UpdaterError {
UpdateError downloadFailed(const QString &reason) { return {"Download failed: " + reason}; }
UpdateError mountFailed(const QString &reason) { return {"Could not mount update image: " + reason}; }
UpdateError copyFailed(const QString &reason) { return {"Could not install update: " + reason}; }
UpdateError appNotFoundInImage() { return {"No .app bundle found inside the downloaded image"}; }
UpdateError relaunchFailed() { return {"Could not relaunch the updated app"}; }
} // namespace UpdaterError

} // namespace

MacSelfUpdater::MacSelfUpdater(UpdateRun &run, const QString &installed, const QString &publicKey,
                               std::function<QStringList()> startArguments, StatusCallback statusCallback,
                               LogCallback logCallback)
    : run(run), installed(installed), publicKey(publicKey), startArguments(std::move(startArguments)),
      statusCallback(std::move(statusCallback)), logCallback(std::move(logCallback)) {}

QString MacSelfUpdater::obstacleTo(const QString &installed, const QString &publicKey) {
    const auto isWritable = [](const QString &folder) { return QFileInfo(folder).isWritable(); };
    if (installed.isEmpty())
        return "this copy does not run from an installed bundle";
    if (publicKey.isEmpty())
        return "there is no updatePublicKey in the settings";
    if (!isWritable(installed) || !isWritable(QFileInfo(installed).path())) // the former version has to be deleted, too
        return "the folder of the installed bundle may not be written to";
    if (QStandardPaths::findExecutable("minisign").isEmpty())
        return "minisign is not installed";
    if (!Bundle::formerOf(installed).isEmpty())
        return "the installed version is new itself, and has yet to show that it runs";
    return {};
}

void MacSelfUpdater::removeStagedCopies(const QString &installed) {
    if (!Bundle::formerOf(installed).isEmpty())
        return;
    const QDir folder = QFileInfo(installed).dir();
    for (const QString &name :
         folder.entryList({stagingPrefix + QString("*.app")}, QDir::Dirs | QDir::Hidden | QDir::NoSymLinks))
        QDir(folder.filePath(name)).removeRecursively();
}

void MacSelfUpdater::update() {
    const QUrl url(run.product.downloadUrl, QUrl::StrictMode);
    if (!url.isValid()) {
        logCallback("❌ Bad URL: " + run.product.downloadUrl);
        statusCallback(UpdateStage::failed, "The update link was invalid.");
        return;
    }
    try {
        if (const QString obstacle = obstacleTo(installed, publicKey); !obstacle.isEmpty())
            throw UpdaterError::copyFailed(obstacle);
        install(url);
        run.checkCancellation(); // whoever quits the program doesn't want the new copy to start
        statusCallback(UpdateStage::restarting, "Restarting...");
        relaunchApp();
    } catch (const UpdateCancelled &) {
        logCallback("The program ends");
    } catch (const UpdateError &error) {
        logCallback("❌ Update failed: " + error.description);
        statusCallback(UpdateStage::failed, error.description);
    }
}

void MacSelfUpdater::install(const QUrl &url) {
    statusCallback(UpdateStage::downloading, "Downloading the latest app update, please wait...");
    logCallback("⬇️ Downloading update from " + url.toString());
    const WorkFolder downloads("QuelbrinUpdate"), mountPoint("QuelbrinMount");
    const QString image = download(url, downloads);
    logCallback("✅ Downloaded to " + image);
    verifySignature(url, image);

    statusCallback(UpdateStage::installing, "Mounting update image...");
    mountImage(image, mountPoint);
    logCallback("✅ Mounted at " + mountPoint.path);

    statusCallback(UpdateStage::installing, "Locating the new app version...");
    const QString bundle = findAppBundle(mountPoint);
    logCallback("✅ Found app bundle: " + QFileInfo(bundle).fileName());

    statusCallback(UpdateStage::installing, "Installing the update — the app will restart automatically...");
    replaceInstalledApp(bundle);
    logCallback("✅ Installed to " + installed);
}

QString MacSelfUpdater::download(const QUrl &url, const WorkFolder &folder) {
    const auto report = [this](double done) {
        statusCallback(UpdateStage::downloading,
                       QString("Downloading the latest app update... %1% completed").arg(int(done * 100)));
    };
    const QString image = folder.file(Web::fileNameOf(url, "update.dmg"));
    if (const QString error = run.download(image, report).error; !error.isEmpty())
        throw UpdaterError::downloadFailed(error);
    report(1);
    return image;
}

void MacSelfUpdater::verifySignature(QUrl url, const QString &image) {
    url.setPath(url.path(QUrl::FullyEncoded) + ".minisig", QUrl::StrictMode);
    const QString signature = image + ".minisig";
    if (const QString error = Web::download(url, signature, run.stopToken()).error; !error.isEmpty())
        throw UpdaterError::copyFailed("the image has no signature: " + error);

    QStringList complaints;
    const Tool::Result result = Tool{"minisign", QFileInfo(image).path()}.run(
        {"-V", "-P", publicKey, "-m", image, "-x", signature}, [&](const QString &line) { complaints += line; });
    if (!result.launchError.isEmpty())
        throw UpdaterError::copyFailed("minisign does not start: " + result.launchError);
    if (result.exitCode != 0)
        throw UpdaterError::copyFailed(complaints.join(' '));
}

void MacSelfUpdater::mountImage(const QString &image, const WorkFolder &mountPoint) {
    if (const QString error = unpackArchive(image, mountPoint.path, run.stopToken()); !error.isEmpty())
        throw UpdaterError::mountFailed(error);
}

QString MacSelfUpdater::findAppBundle(const WorkFolder &mountPoint) {
    const QStringList names =
        QDir(mountPoint.path).entryList({"*.app"}, QDir::Dirs | QDir::Hidden | QDir::NoSymLinks | QDir::CaseSensitive);
    if (names.isEmpty())
        throw UpdaterError::appNotFoundInImage();
    const QString bundle = mountPoint.file(names.first());
    if (const QFileInfo program(Bundle::programIn(bundle)); !program.isFile() || !program.isExecutable())
        throw UpdaterError::copyFailed("the new bundle holds no program");
    if (const QString fresh = Bundle::versionOf(bundle), present = Bundle::versionOf(installed);
        !isNewVersion(fresh, present, "image"))
        throw UpdaterError::copyFailed("the image holds version " + fresh + ", which is not newer than " + present);
    return bundle;
}

void MacSelfUpdater::replaceInstalledApp(const QString &bundle) {
    logCallback("📦 Replacing " + installed);
    const QDir folder = QFileInfo(installed).dir();
    const QString staged = folder.filePath(stagingPrefix + QString(uuidText(QUuid::createUuid())) + ".app");
    const auto tidy = qScopeGuard([&] { removeStagedCopies(installed); });
    copy(bundle, staged);
    // Such as a chip vendor's tool, which the person has put there.
    const QDir brought(installed + "/Resources"), resources(staged + "/Resources");
    resources.mkpath(".");
    for (const QString &name : brought.entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot))
        if (!resources.exists(name))
            copy(brought.filePath(name), resources.filePath(name));
    tryOut(staged, QFileInfo(bundle).path());
    if (const QString error = Bundle::install(staged, installed); !error.isEmpty())
        throw UpdaterError::copyFailed(error);
}

void MacSelfUpdater::tryOut(const QString &bundle, const QString &workingDirectory) {
    const Tool program{Bundle::programIn(bundle), workingDirectory};
    QString complaint = "it crashes";
    const auto note = [&](QString line) { complaint = line.remove(program.program + ": "); };
    const Tool::Result trial = program.run({FirstRun::trialArgument}, note, run.stopToken());
    run.checkCancellation();
    isFit = trial.exitCode == 0;
    if (!isFit)
        throw UpdaterError::copyFailed("the new version doesn't run here: " +
                                       (trial.launchError.isEmpty() ? complaint : trial.launchError));
}

void MacSelfUpdater::copy(const QString &from, const QString &to) {
    using std::filesystem::copy_options;
    std::error_code failure;
    std::filesystem::copy(from.toStdString(), to.toStdString(), copy_options::recursive | copy_options::copy_symlinks,
                          failure);
    if (failure) // which may be less exact than the system's own reason
        throw UpdaterError::copyFailed("Could not stage new app: " + qt_error_string());
}

// The new version ends this program. If that goes on, the new one has failed.
void MacSelfUpdater::relaunchApp() {
    QStringList arguments;
    run.onMain([&] { arguments = startArguments(); });
    qint64 process = 0;
    const bool isStarted = QProcess::startDetached(
        Bundle::programIn(installed), arguments << SingleInstance::takeOverArgument, QDir::rootPath(), &process);
    if (isStarted) {
        logCallback("🔁 Relaunched — the new version ends this one");
        while (!FirstRun::hasEnded(process))
            run.wait(100ms);
        run.wait(5s); // for its watcher, if it has come so far that it has one
    }
    Bundle::restoreFormer(installed);
    removeStagedCopies(installed);
    isFit = false;
    throw isStarted ? UpdaterError::copyFailed("the new version crashes here") : UpdaterError::relaunchFailed();
}
