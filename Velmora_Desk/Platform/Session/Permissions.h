#pragma once

class RemoteDesktop;

// What the desktop lets the program do for the person. Usable from any thread.
class Permissions {
public:
    struct Automation {
        enum Answer { Granted, Denied, Failed, NoBus }; // the last: the session has nothing to ask them through
        Answer answer = Failed;
        int code = 0; // why it failed, for the console
    };

    virtual ~Permissions() = default;

    // Whether keys and clicks reach every program, and can be seen. Cheap.
    virtual bool canControlInput() = 0;

    // Whether other programs can be asked to do things. Waits for the answer: never on the main thread.
    virtual Automation canAutomate() = 0;

    // Whether this is a Wayland session, in which the desktop lets the person decide on input.
    virtual bool isWayland() = 0;

    // Whether the desktop can ask the person for that, and how often it does. Waits for its answer: never on the main
    // thread.
    enum class Question { Never, EveryTime, Once };
    virtual Question questionForInput() = 0;
    // Has the desktop ask the person now. On the main thread.
    virtual void askForInput() = 0;
};

class DesktopPermissions : public Permissions {
public:
    // `remote` has the input of a Wayland session; none in others.
    explicit DesktopPermissions(RemoteDesktop *remote) : remote(remote) {}

    bool canControlInput() override;
    Automation canAutomate() override;
    bool isWayland() override { return remote; }
    Question questionForInput() override;
    void askForInput() override;

private:
    RemoteDesktop *const remote;
};
