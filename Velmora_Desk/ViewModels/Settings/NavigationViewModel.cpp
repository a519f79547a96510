#include "ViewModels/Settings/NavigationViewModel.h"

namespace {

// In each of these tables the master comes first, and all further switches are its options.
SwitchGroup groupOf(const auto &table) {
    const QStringList switches = table.switches();
    return {switches.first(), switches.sliced(1)};
}

template <class Table>
ShownSettings<Table> withMasterRaised(Table &table, const ScreenServices &services, QProperty<QVariantMap> &shown,
                                      const QByteArrayList &dataTypes) {
    return {table, services, shown, dataTypes, [&table](Settings &settings) { groupOf(table).raiseMaster(settings); }};
}

// Two actions on one corner: when one goes on, its partner goes off.
struct CornerPair {
    QString partner;
    bool isClearingSent = false; // the device hears of the empty corner first
};
const QHash<QString, CornerPair> cornerPairs = {
    {"openMediaControl", {"copyPaste", false}},
    {"copyPaste", {"openMediaControl", true}},
    {"takeSnapshot", {"snipShot", true}},
    {"snipShot", {"takeSnapshot", true}},
};

// Switching a master on also switches on its first option. The others stay as they are.
void setMaster(const SwitchGroup &group, Settings &settings, bool on, const char *firstOption, const char *line) {
    logLine(line, " is now ", onOrOff(on));
    on ? group.setOption(settings, firstOption, true) : group.switchOff(settings);
}

} // namespace

NavigationViewModel::NavigationViewModel(const ScreenServices &services)
    : services(services), tables(services.tables.navigations),
      trackpadRow(withMasterRaised(tables.trackpad, services, trackpad, {"TrackpadData"})),
      navigationBarRow(withMasterRaised(tables.navigationBar, services, navigationBar, {})),
      cornerSwipeRow(withMasterRaised(tables.cornerSwipe, services, cornerSwipe, {"CornerSwipeData"})),
      hyperKeyRow(withMasterRaised(tables.hyperKey, services, hyperKey, {"HyperKeyData"})),
      gyroscopeRow(tables.gyroscope, services, gyroscope, {"GyroscopeData"}) {}

void NavigationViewModel::makeRows() {
    trackpadRow.makeRow();
    navigationBarRow.makeRow();
    cornerSwipeRow.makeRow();
    hyperKeyRow.makeRow();
    gyroscopeRow.makeRow();
}

void NavigationViewModel::loadNavigationSettings() {
    trackpadRow.load();
    navigationBarRow.load();
    cornerSwipeRow.load();
    hyperKeyRow.load();
    gyroscopeRow.load();
}

void NavigationViewModel::updateTrackpadOption(const QString &column, bool on) {
    const auto rule = [&, group = groupOf(tables.trackpad)](Settings &settings) {
        if (column == group.master)
            setMaster(group, settings, on, "twoFingerRight", "Track Pad Gestures: Easy Trackpad Access");
        else
            group.setOption(settings, column, on);
    };
    trackpadRow.change(column, on, rule);
}

void NavigationViewModel::updateCornerSwipeOption(const QString &column, bool on) {
    const SwitchGroup group = groupOf(tables.cornerSwipe);
    if (column == group.master)
        return setCornerSwipesEnabled(group, on);

    const CornerPair pair = on ? cornerPairs.value(column) : CornerPair();
    const std::optional<qint64> user = services.constants.currentUserId();
    if (!user) {
        cornerSwipeRow.change(column, on);
        if (!pair.partner.isEmpty())
            cornerSwipeRow.change(pair.partner, false);
        return;
    }
    std::optional<Settings> emptyCorner;
    const auto rule = [&](Settings &settings) {
        if (settings.value(pair.partner)) {
            settings[pair.partner] = false;
            emptyCorner = settings;
            emptyCorner->insert(column, false);
        }
        group.setOption(settings, column, on);
    };
    services.tables.db.transaction([&] { // the new state is sent when it ends
        if (!cornerSwipeRow.change(column, on, rule))
            return false;
        if (emptyCorner && pair.isClearingSent)
            services.settingsPush.sendPassing(toLine(
                CornerSwipeDataModel{"create", "CornerSwipeData", {tables.cornerSwipe.recordOf(*user, *emptyCorner)}}));
        return true;
    });
}

void NavigationViewModel::setCornerSwipesEnabled(const SwitchGroup &group, bool on) {
    const auto rule = [&](Settings &settings) {
        setMaster(group, settings, on, "openMediaControl", "Corner Swipes: Corner Swipe Gesture");
    };
    if (cornerSwipeRow.change(group.master, on, rule) && !on)
        services.settingsPush.changed("HyperKeyData", *services.constants.currentUserId());
}

// At most one action is on. Switching the master on means "Tab Switcher"; switching anything off switches off all.
void NavigationViewModel::updateHyperKeyOption(const QString &column, bool on) {
    const auto rule = [&, group = groupOf(tables.hyperKey)](Settings &settings) {
        if (column == group.master)
            logLine("Hyper Keys: Enable HyperKeys is now ", onOrOff(on));
        on ? group.choose(settings, column == group.master ? "switchApp" : column) : group.switchOff(settings);
    };
    if (hyperKeyRow.change(column, on, rule))
        Q_EMIT hyperKeysChanged();
}

void NavigationViewModel::updateGyroscopeOption(const QString &column, bool on) {
    const auto rule = [&, group = groupOf(tables.gyroscope)](Settings &settings) {
        if (column == group.master)
            setMaster(group, settings, on, "fileNavigation", "Gyroscope: Use Gyroscope");
        else
            group.setExclusiveOption(settings, column, on);
    };
    gyroscopeRow.change(column, on, rule);
}

void NavigationViewModel::setSensitivity(double value) {
    const auto whole = qint64(qBound(0.0, value, 100.0));
    logLine("new---value----- ", whole);
    gyroscopeRow.change("sensitivityValue", whole);
}
