#include "Platform/Input/IdleTime.h"

#include "Platform/X11Connection.h"

#include <xcb/screensaver.h>

namespace {

class X11IdleTime : public IdleTime {
public:
    // Without a display nobody can be there.
    Clock::Duration get() const override {
        const auto answer = x11.answer(xcb_screensaver_query_info_reply, xcb_screensaver_query_info(x11, x11.root()));
        return answer ? std::chrono::milliseconds(answer->ms_since_user_input) : Clock::Duration::max();
    }

private:
    const X11Connection x11;
};

} // namespace

std::unique_ptr<IdleTime> IdleTime::create() { return std::make_unique<X11IdleTime>(); }
