#pragma once

#include "Platform/Programs/Tool.h"
#include "Updates/MediaTek/PartitionPlan.h"

enum class MtkStage { downloading, extracting, waitingForDevice, connected, flashing, done, failed };

// `progress` goes from 0 to 1; it is -1 where there is no figure. Called on the updater's thread.
using MtkStatusCallback = std::function<void(MtkStage stage, const QString &message, double progress)>;

// One run of MediaTek's flashing tool.
struct MtkStep {
    enum class Kind { writeUser, writeBoot, erase, reset };

    Kind kind;
    QString label;
    QStringList args;
    qsizetype expected; // lines that tell of success
    double weight;      // its share of the progress
    bool optional = false;
};

// Has the tool carry out a plan, and reads from its output how far it is and whether it has worked.
class MtkFlasher {
public:
    MtkFlasher(UpdateRun &run, const Tool &tool, const PartitionPlan &plan, const MtkStatusCallback &statusCallback,
               const LogCallback &logCallback)
        : run(run), tool(tool), plan(plan), statusCallback(statusCallback), logCallback(logCallback) {}

    // Ends with a report of `done` or `failed`.
    bool flashDevice();

private:
    QList<MtkStep> buildSteps() const;
    int runMtk(const QStringList &args);
    bool hasSucceeded(const MtkStep &step, int exitCode) const;
    void handleOutputLine(const QString &line);
    void reportWaiting();
    void reportStepProgress(double fraction);
    void noteContact();
    bool isInVain();

    UpdateRun &run;
    const Tool &tool;
    const PartitionPlan &plan;
    const MtkStatusCallback &statusCallback;
    const LogCallback &logCallback;

    QList<MtkStep> steps;
    qsizetype stepIndex = 0;
    qsizetype stepWrote = 0, stepFormatted = 0;
    bool stepFailed = false;
    bool hasContact = false;

    std::optional<Clock::Duration> waitingSince; // for the device; none while the tool has it
    QSet<int> strangers;                         // who were there before
    QSet<int> present;                           // in their usual mode, and no strangers
    Clock::Duration presentSince{};
    QString lastErrorLine; // of all steps so far
};
