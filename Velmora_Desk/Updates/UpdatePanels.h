#pragma once

#include "State/Published.h"

enum class MtkStage;
enum class UpdateStage;

// What the update dialog shows in front of its card: at most one of four panels. Main thread only.
class UpdatePanels : public QObject {
    Q_OBJECT

    PUBLISHED(bool, isAnyShown, false)
    PUBLISHED(QString, notice) // that the program quits when this is done

    PUBLISHED(bool, isDownloadingApk, false)
    PUBLISHED(QString, downloadSubMessage)

    PUBLISHED(bool, showUSBDialog, false)

    PUBLISHED(bool, showUpdatingDialog, false)
    PUBLISHED(QString, updatingMessage)
    PUBLISHED(QString, updatingSubMessage)

    PUBLISHED(bool, showMtkStatus, false)
    PUBLISHED(QString, mtkTitle)
    PUBLISHED(QString, mtkSub)
    PUBLISHED(double, mtkProgress, -1) // negative: no figure

public:
    UpdatePanels();

    void applyUpdaterStatus(UpdateStage stage, const QString &message = {});
    void applyMtkProgress(MtkStage stage, const QString &message, double progress);
    void showMtk(const QString &title, const QString &subtitle = {}, double progress = -1);
    void requireUsb() { showOnly(&showUSBDialog); }
    void close() { showOnly(nullptr); }

    // Of the panel for all stages that have none of their own.
    static QString titleOf(UpdateStage stage);

private:
    void showOnly(const QProperty<bool> *panel);
};
