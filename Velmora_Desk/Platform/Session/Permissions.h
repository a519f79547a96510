#pragma once

// What the desktop lets the program do for the person. Usable from any thread.
class Permissions {
public:
    struct Automation {
        enum Answer { Granted, Denied, Failed };
        Answer answer = Failed;
        int code = 0; // why it failed, for the console
    };

    virtual ~Permissions() = default;

    // Whether keys and clicks reach every program, and can be seen. Cheap.
    virtual bool canControlInput() = 0;

    // Whether other programs can be asked to do things. Waits for the answer: never on the main thread.
    virtual Automation canAutomate() = 0;

    // Whether this is a Wayland session, in which input reaches only some programs.
    virtual bool isWayland() = 0;
};

class DesktopPermissions : public Permissions {
public:
    bool canControlInput() override;
    Automation canAutomate() override;
    bool isWayland() override;
};
