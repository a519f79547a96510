#pragma once

#include "Persistence/SettingsTable.h"

// A master switch and the options below it, by the names of their columns. Options that no screen shows belong to it,
// too.
struct SwitchGroup {
    QString master;
    QStringList options;

    bool contains(const QString &column) const { return column == master || options.contains(column); }
    // The first option that is on; empty when none is.
    QString firstOn(const Settings &settings) const;

    // Switches the master on if an option is on.
    void raiseMaster(Settings &settings) const;
    // Switches the master and all options off.
    void switchOff(Settings &settings) const;
    // Switches the master and this option on, and all other options off.
    void choose(Settings &settings, const QString &option) const;

    // Switches an option. The master goes on with any option, and off with the last one.
    void setOption(Settings &settings, const QString &option, bool on) const;
    // The same for options of which only one can be on.
    void setExclusiveOption(Settings &settings, const QString &option, bool on) const;

    // While the master is on, leaves exactly one option on: the first that was, or else `standard`. While it is off,
    // none.
    void normalize(Settings &settings, const QString &standard) const;
};
