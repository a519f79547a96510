#include "ViewModels/Settings/SwitchGroup.h"

QString SwitchGroup::firstOn(const Settings &settings) const {
    const auto option = std::ranges::find_if(options, [&](const QString &column) { return settings.value(column); });
    return option == options.end() ? QString() : *option;
}

void SwitchGroup::raiseMaster(Settings &settings) const {
    if (!firstOn(settings).isEmpty())
        settings[master] = true;
}

void SwitchGroup::switchOff(Settings &settings) const {
    settings[master] = false;
    for (const QString &option : options)
        settings[option] = false;
}

void SwitchGroup::choose(Settings &settings, const QString &option) const {
    switchOff(settings);
    setOption(settings, option, true);
}

void SwitchGroup::setOption(Settings &settings, const QString &option, bool on) const {
    settings[option] = on;
    if (on || firstOn(settings).isEmpty())
        settings[master] = on;
}

void SwitchGroup::setExclusiveOption(Settings &settings, const QString &option, bool on) const {
    on ? choose(settings, option) : setOption(settings, option, false);
}

void SwitchGroup::normalize(Settings &settings, const QString &standard) const {
    const QString first = firstOn(settings);
    settings.value(master) ? choose(settings, first.isEmpty() ? standard : first) : switchOff(settings);
}
