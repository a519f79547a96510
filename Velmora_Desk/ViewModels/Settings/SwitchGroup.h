#pragma once

#include "Persistence/SettingsTable.h"

// A master switch and the options below it, by their columns. Options that no screen shows count like the others.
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

    // An option that goes on takes the master with it, and so does the last one that goes off.
    void setOption(Settings &settings, const QString &option, bool on) const;
    // The same where options exclude each other.
    void setExclusiveOption(Settings &settings, const QString &option, bool on) const;

    // Leaves no option on while the master is off, and else exactly one: the first that is on, or `standard`.
    void normalize(Settings &settings, const QString &standard) const;
};
