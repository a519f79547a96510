#pragma once

#include "ViewModels/Settings/ShownSettings.h"
#include "ViewModels/Settings/SwitchGroup.h"

// What the gestures on the device do, for the current user. Each section has a master switch and options, and is
// published by the columns of its table. Main thread only.
class NavigationViewModel : public QObject {
    Q_OBJECT
    PUBLISHED(QVariantMap, trackpad)
    PUBLISHED(QVariantMap, navigationBar) // only the device changes it
    PUBLISHED(QVariantMap, cornerSwipe)
    PUBLISHED(QVariantMap, hyperKey)
    PUBLISHED(QVariantMap, gyroscope)

public:
    explicit NavigationViewModel(const ScreenServices &services);

    // Makes the rows of settings that the user doesn't have yet.
    void makeRows();
    void loadNavigationSettings();

    // The person has worked the switch of this column: the section's master, or one of its options.
    Q_INVOKABLE void updateTrackpadOption(const QString &column, bool on);
    Q_INVOKABLE void updateCornerSwipeOption(const QString &column, bool on);
    Q_INVOKABLE void updateHyperKeyOption(const QString &column, bool on);
    Q_INVOKABLE void updateGyroscopeOption(const QString &column, bool on);
    // Called at every move of the slider, with 0 to 100.
    Q_INVOKABLE void setSensitivity(double value);

Q_SIGNALS:
    void hyperKeysChanged();

private:
    void setCornerSwipesEnabled(const SwitchGroup &group, bool on);

    const ScreenServices &services;
    NavigationsDBManager &tables;
    ShownSettings<SettingsTable<TrackpadData>> trackpadRow;
    ShownSettings<SettingsTable<NavigationBarData>> navigationBarRow;
    ShownSettings<SettingsTable<CornerSwipeData>> cornerSwipeRow;
    ShownSettings<SettingsTable<HyperKeyData>> hyperKeyRow;
    ShownSettings<SettingsTable<GyroscopeData>> gyroscopeRow;
};
