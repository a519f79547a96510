#include "Updates/MediaTek/PartitionPlan.h"

#include "Base/Text.h"
#include "Updates/MediaTek/SparseImage.h"
#include "Updates/WorkFolder.h"

#include <QDirIterator>
#include <QSet>
#include <QStringDecoder>

namespace {

constexpr auto allFiles = QDir::Files | QDir::Hidden;

// Names reach the flashing tool as arguments, several of them joined by commas.
void checkName(const QString &name) {
    if (!isPlainFileName(name) || name.contains(',') || name.startsWith('-'))
        throw UpdateError{"The package holds an unusable name: " + name};
}

bool isNamed(const QString &text, const char *name) { return text.toLower() == QLatin1StringView(name); }

// The description of the partitions that comes with the images: blocks that begin with "- ", of lines "key: value".
struct ScatterFile {
    const QDir folder;
    const LogCallback &logCallback;

    QList<PartitionPlan::Entry> entries;
    QSet<QString> scatterPartitionNames; // all of them, in lower case

    void parseScatterFile(const QString &path) {
        QFile file(path);
        QStringDecoder decode(QStringDecoder::Utf8);
        QString text = file.open(QFile::ReadOnly) ? decode(file.readAll()) : QString();
        if (decode.hasError())
            return;
        QHash<QString, QString> block;
        for (QString line : text.replace('\r', '\n').split('\n')) {
            line = line.trimmed();
            if (line.startsWith("- ")) {
                flushScatterBlock(std::exchange(block, {}));
                line.remove(0, 2);
            }
            if (const qsizetype colon = line.indexOf(':'); colon >= 0)
                block[line.first(colon).trimmed()] = line.sliced(colon + 1).trimmed();
        }
        flushScatterBlock(block);
    }

    void flushScatterBlock(const QHash<QString, QString> &block) {
        if (!block.contains("partition_name"))
            return;
        const QString partition = block["partition_name"], fileName = block.value("file_name", "NONE");
        scatterPartitionNames += partition.toLower();
        if (!isNamed(block["is_download"], "true") || isNamed(fileName, "none") || isNamed(partition, "preloader"))
            return;
        checkName(fileName);
        if (const QFileInfo image(folder, fileName); image.isFile())
            entries += {partition, image.filePath(), image.size()};
        else
            logCallback("Scatter lists " + fileName + " for " + partition + " but the file is missing — skipped");
    }
};

} // namespace

QStringList PartitionPlan::partitions() const {
    QStringList names;
    for (const Entry &entry : queue)
        names += entry.partition;
    return names;
}

QStringList PartitionPlan::files() const {
    QStringList paths;
    for (const Entry &entry : queue)
        paths += entry.file;
    return paths;
}

QString findFirmwareFolder(const QString &unpacked) {
    for (const char *name : {"super.img", "*.img"})
        if (QDirIterator files(unpacked, {name}, allFiles, QDirIterator::Subdirectories); files.hasNext())
            return files.nextFileInfo().path();
    return {};
}

PartitionPlan buildPartitionPlan(const QString &folder, const LogCallback &logCallback) {
    const auto filesLike = [&](const char *name) { return QDir(folder).entryInfoList({name}, allFiles, QDir::Name); };
    const QFileInfo preloader = filesLike("preloader*.bin").value(0);
    ScatterFile scatter{folder, logCallback};
    if (const QFileInfoList scatterFiles = filesLike("*scatter*.txt"); !scatterFiles.isEmpty())
        scatter.parseScatterFile(scatterFiles.first().filePath());

    PartitionPlan plan{.queue = scatter.entries, .preloader = preloader.filePath()};
    if (plan.queue.isEmpty()) {
        logCallback("No usable scatter file — falling back to *.img file names");
        for (const QFileInfo &image : filesLike("*.img"))
            plan.queue += {image.completeBaseName(), image.filePath(), image.size()};
    }
    if (plan.queue.removeIf([](const auto &entry) { return isNamed(entry.partition, "userdata"); }) > 0) {
        if (scatter.scatterPartitionNames.contains("metadata"))
            plan.eraseTargets += "metadata";
        plan.eraseTargets += "userdata";
    }
    for (const QString &partition : plan.partitions())
        checkName(partition);
    for (const QString &file : plan.files() + QStringList{plan.preloader})
        if (file.contains(','))
            throw UpdateError{"The flasher can't be given a path with a comma: " + file};

    logCallback("Partitions to write: " + plan.partitions().join(", "));
    logCallback("Partitions to erase: " + (plan.eraseTargets.isEmpty() ? "none" : plan.eraseTargets.join(", ")));
    logCallback("Preloader: " + (plan.preloader.isEmpty() ? "none" : preloader.fileName()));
    return plan;
}

void expandSparseImages(PartitionPlan &plan, const QString &rawFolder, const LogCallback &logCallback,
                        std::stop_token stop) {
    QDir().mkpath(rawFolder);
    for (PartitionPlan::Entry &entry : plan.queue) {
        if (!isSparseImage(entry.file))
            continue;
        const QString name = QFileInfo(entry.file).fileName(), rawName = name + ".raw.img";
        const QString rawFile = rawFolder + '/' + rawName;
        if (!QFile::exists(rawFile)) {
            logCallback("Expanding sparse image " + name + "…");
            expandSparseImage(entry.file, rawFile + ".part", stop);
            if (!QFile::rename(rawFile + ".part", rawFile))
                throw UpdateError{"The firmware could not be written to the disk."};
        }
        entry.file = rawFile;
        entry.size = QFileInfo(rawFile).size();
        logCallback("  -> " + rawName + ": " + QString::number(entry.size) + " bytes");
    }
}

bool hasEmmcBootHeader(const QString &path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) && file.read(9) == "EMMC_BOOT";
}
