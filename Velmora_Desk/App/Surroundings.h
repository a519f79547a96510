#pragma once

// What the program is handed and does not make itself: time, threads and the desktop. `RealSurroundings` has those of
// this computer; a test has stand-ins. All of it outlives the program's services.
struct Surroundings {
    class Clock &clock;
    class Queue &main;
    class SerialQueue &worker; // for what would hold up the main thread

    class SoundOutput &soundOutput;
    class SoundInput &soundInput;
    class MainDisplay &display;
    class Clipboard &clipboard;
    class MediaPlayers &players;
    class DesktopActions &desktop;
    class InputEvents &input;
    class RunningApplications &running;
    class PointerWatcher &pointer;
    class TextFocus &textFocus;
    class IdleTime &idleTime;
    class ExtraButtons &extraButtons;
    class WheelFilter *wheel; // none where the desktop has no such thing
    class Reachability &reachability;
    class WebClient &web;
    class SecretStore &secrets;
    class TaskList &taskList;
    class Permissions &permissions;
    class SleepAndLock &sleepAndLock;
};
