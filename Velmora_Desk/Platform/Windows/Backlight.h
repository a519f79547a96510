#pragma once

#include "Platform/Windows/MainDisplay.h"

#include <QFileSystemWatcher>

// The brightness of a built-in display. Other displays have none that the system knows of. Create it on the main
// thread.
class Backlight : public MainDisplay {
public:
    explicit Backlight(const QString &folder = "/sys/class/backlight");

    float brightness() const override;
    std::error_code setBrightness(float brightness) override;

private:
    const QString device; // its folder; empty without one
    QFileSystemWatcher watcher;
};
