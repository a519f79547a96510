#pragma once

#include <QString>

#include <memory>

enum class MediaCommand { PlayPause = 2, NextTrack = 4, PreviousTrack = 5, FastForward = 6, Rewind = 8 };

// What a person can ask of the desktop itself. Usable from any thread; some of it waits for the desktop's answer.
// Each returns when it is done, with an empty text, or with the reason why it could not be done.
class DesktopActions {
public:
    virtual ~DesktopActions() = default;

    virtual QString lockScreen() = 0;
    virtual QString sleep() = 0;
    virtual QString shutDown() = 0;
    virtual QString setDarkAppearance(bool dark) = 0;
    virtual QString setWiFi(bool on) = 0;

    virtual QString showDesktop() = 0;
    virtual QString minimizeFrontWindow() = 0;
    virtual QString toggleFullScreen() = 0;
    // Gives the window in front the left or the right half of its screen.
    virtual QString snapFrontWindow(bool right) = 0;

    virtual QString openTaskManager() = 0;
    // Of the whole screen, or of an area that the person marks; as a file among the pictures, or on the clipboard.
    virtual QString takeScreenshot(bool ofArea, bool toClipboard) = 0;
    virtual QString sendMediaCommand(MediaCommand command) = 0;
};
