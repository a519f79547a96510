#include "Updates/MediaTek/MtkFlasher.h"

#include "Base/Files.h"
#include "Updates/ChipLoader.h"

#include <QFileInfo>
#include <QRegularExpression>

using Kind = MtkStep::Kind;

namespace {

constexpr Clock::Duration longestWait = 5min; // for the device
constexpr Clock::Duration longestStay = 1min; // in its usual mode, of one that is about to restart

double weightOf(qint64 size) { return double(std::max<qint64>(size, 1)); }

// The share of the progress that the first `count` images have.
double weightOf(const PartitionPlan &plan, qsizetype count) {
    double sum = 0;
    for (const PartitionPlan::Entry &entry : plan.queue.mid(0, count))
        sum += weightOf(entry.size);
    return sum;
}

std::optional<double> parsePercent(const QString &line) {
    static const QRegularExpression percent(R"((\d{1,3}(\.\d+)?)\s*%)");
    const QRegularExpressionMatch match = percent.match(line);
    return match.hasMatch() ? std::optional(match.captured(1).toDouble()) : std::nullopt;
}

} // namespace

bool MtkFlasher::flashDevice() {
    steps = buildSteps();
    strangers = run.needs.usb.idsOf(isCandidate) - QSet{run.restarting};
    run.keepAwake();
    reportWaiting();
    // If the tool has outlived an earlier process of this program, it is at the step that was noted then.
    const QString stepFile = tool.workingDirectory + "/step";
    for (stepIndex = contentOf(stepFile).toInt(); stepIndex < steps.size(); ++stepIndex) {
        saveFile(stepFile, QByteArray::number(stepIndex));
        const MtkStep &step = steps[stepIndex];
        logCallback(QString("── Step %1/%2: %3").arg(stepIndex + 1).arg(steps.size()).arg(step.label));
        const int exitCode = runMtk(step.args);
        run.checkCancellation();
        if (hasSucceeded(step, exitCode)) {
            reportStepProgress(1);
        } else if (step.optional) {
            logCallback(step.label + " did not complete (exit " + QString::number(exitCode) + ") — continuing");
        } else {
            const QString plainFailure = step.label + " failed (exit code " + QString::number(exitCode) + ")";
            statusCallback(MtkStage::failed, lastErrorLine.isEmpty() ? plainFailure : lastErrorLine, -1);
            return false;
        }
    }
    statusCallback(MtkStage::done, "Update complete", 1);
    return true;
}

QList<MtkStep> MtkFlasher::buildSteps() const {
    const double weight = weightOf(plan, plan.queue.size());
    QStringList write = {"w", plan.partitions().join(','), plan.files().join(',')};
    if (!plan.preloader.isEmpty())
        write << "--preloader" << plan.preloader;
    QList<MtkStep> list = {{Kind::writeUser, "Write partitions", write, plan.queue.size(), weight}};

    if (const QStringList &targets = plan.eraseTargets; !targets.isEmpty())
        list += MtkStep{
            Kind::erase, "Erase " + targets.join(", "), {"e", targets.join(',')}, targets.size(), 0.05 * weight};

    if (!plan.preloader.isEmpty() && !hasEmmcBootHeader(plan.preloader))
        logCallback("Preloader has no EMMC_BOOT header — skipping preloader write");
    else if (!plan.preloader.isEmpty())
        for (const QString part : {"boot1", "boot2"})
            list += MtkStep{.kind = Kind::writeBoot,
                            .label = "Write preloader (" + part + ")",
                            .args = {"w", "preloader", plan.preloader, "--parttype", part},
                            .expected = 1,
                            .weight = weightOf(QFileInfo(plan.preloader).size()),
                            .optional = part == "boot2"};

    list += MtkStep{.kind = Kind::reset,
                    .label = "Reboot device",
                    .args = {"da", "reboot"},
                    .expected = 0,
                    .weight = 1,
                    .optional = true};
    return list;
}

int MtkFlasher::runMtk(const QStringList &args) {
    static const QRegularExpression terminalEscape(R"(\x1B\[[0-9;?]*[A-Za-z])");
    stepWrote = stepFormatted = 0;
    stepFailed = false;
    waitingSince = run.needs.clock.elapsed();
    // After the first step the device is at hand. Otherwise the tool waits for one, and might get a stranger's when
    // this program has long ended.
    const bool hasDevice = stepIndex > 0 && !run.needs.usb.idsOf(ChipLoader::isLoader).isEmpty();
    const Tool::Result result = run.use(
        tool, args, [this](QString line) { handleOutputLine(line.remove(terminalEscape).trimmed()); },
        hasDevice ? std::stop_token() : run.stopToken(), [this] { return waitingSince && isInVain(); });
    if (!result.launchError.isEmpty())
        lastErrorLine = "Could not start flasher: " + result.launchError;
    return result.exitCode;
}

bool MtkFlasher::hasSucceeded(const MtkStep &step, int exitCode) const {
    const qsizetype successes = step.kind == Kind::erase ? stepFormatted : stepWrote;
    return exitCode == 0 && (step.kind == Kind::reset || (!stepFailed && successes >= step.expected));
}

void MtkFlasher::handleOutputLine(const QString &line) {
    if (line.isEmpty())
        return;
    logCallback(line);
    if (const auto percent = parsePercent(line))
        return reportStepProgress(*percent / 100);

    const QString lower = line.toLower();
    if (lower.contains("waiting for")) {
        tool.putOnLeash();
        waitingSince = waitingSince.value_or(run.needs.clock.elapsed());
        if (stepIndex == 0)
            reportWaiting();
    } else if (lower.contains("device detected")) {
        noteContact();
        if (stepIndex == 0)
            statusCallback(MtkStage::connected, "Device connected", 0);
    }

    if (line.startsWith("Wrote ")) {
        ++stepWrote;
        reportStepProgress(0);
    } else if (line.startsWith("Formatted sector")) {
        ++stepFormatted;
        noteContact();
    } else if (lower.startsWith("failed to write") || lower.startsWith("failed to format")) {
        stepFailed = true;
        lastErrorLine = line;
    } else if (lower.contains("error") || lower.contains("aborting")) {
        lastErrorLine = line;
    }
}

void MtkFlasher::reportWaiting() {
    statusCallback(MtkStage::waitingForDevice, "Waiting for device — power off the device and connect it via USB", -1);
}

// `fraction` is how much of its present job the tool has done: while it writes the partitions, of one partition.
void MtkFlasher::reportStepProgress(double fraction) {
    noteContact();
    const MtkStep &step = steps[stepIndex];
    if (step.kind == Kind::writeUser) {
        const double current = stepWrote < plan.queue.size() ? weightOf(plan.queue[stepWrote].size) : 0;
        fraction = (weightOf(plan, stepWrote) + fraction * current) / step.weight;
    } else if (step.kind == Kind::writeBoot && stepWrote > 0) {
        fraction = 1;
    }
    double total = 0, done = step.weight * std::min(fraction, 1.0);
    for (qsizetype index = 0; index < steps.size(); ++index) {
        total += steps[index].weight;
        done += index < stepIndex ? steps[index].weight : 0;
    }
    statusCallback(MtkStage::flashing, "Updating device… don’t disconnect the cable", std::min(done / total, 1.0));
}

// The tool has the device, and must not be ended from now on.
void MtkFlasher::noteContact() {
    tool.letGo();
    waitingSince.reset();
    if (std::exchange(hasContact, true))
        return;
    run.unfinished.noteDeparture();
    run.beginWriting();
}

// The tool would wait for ever, and then write to whatever chip is plugged in next.
bool MtkFlasher::isInVain() {
    const Clock::Duration now = run.needs.clock.elapsed();
    if (run.hasRestarted())
        run.unfinished.noteDeparture();
    if (const QSet<int> ours = run.needs.usb.idsOf(isCandidate) - strangers; std::exchange(present, ours) != ours)
        presentSince = now;
    const bool isBack = !present.isEmpty() && now - std::max(presentSince, *waitingSince) > longestStay;
    const bool isLate = now - *waitingSince > longestWait;
    const bool isStranger = present.contains(run.restarting) && !run.needs.usb.idsOf(ChipLoader::isLoader).isEmpty();
    if (!isStranger && !isBack && !isLate)
        return false;
    // It may erase a large partition without a word, while somebody plugs in a telephone. And one that has just let go
    // of the device may have done all, and be about to end.
    if (!isStranger && tool.hasOpen(run.needs.usbFiles)) {
        waitingSince = now;
        return false;
    }
    lastErrorLine = isStranger
                        ? ChipLoader::otherIsThere
                        : "The device has not gone into its update mode. Press UPDATE again when it is connected.";
    return true;
}
