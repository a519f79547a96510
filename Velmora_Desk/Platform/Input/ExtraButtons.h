#pragma once

#include <functional>
#include <memory>

// The two buttons at the side of a mouse, 3 and 4, of all mice. Main thread only.
class ExtraButtons {
public:
    using Handler = std::function<void(int button, bool down)>;

    // The real ones.
    static std::unique_ptr<ExtraButtons> create();

    virtual ~ExtraButtons() = default;

    // From now on `handler` gets the buttons, and no other program does. False when that can't be done.
    virtual bool take(Handler handler) = 0;
    // Programs get the buttons again.
    virtual void giveBack() = 0;
};
