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

    // From here on `handler` gets them, and no program does. False when it can't be done.
    virtual bool take(Handler handler) = 0;
    // Programs get them again.
    virtual void giveBack() = 0;
};
