#include "Platform/X11Connection.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

TEST(X11Connection, ReadsWhatTheWindowManagerSays) {
    const X11Connection x11;
    ASSERT_TRUE(x11.isOpen());
    const QList<quint32> manager = x11.numbers(x11.root(), "_NET_SUPPORTING_WM_CHECK");
    ASSERT_EQ(manager.size(), 1);
    EXPECT_EQ(x11.property(manager.first(), "_NET_WM_NAME"), "Openbox");
    EXPECT_EQ(x11.property(manager.first(), "NO_SUCH_PROPERTY"), "");
    EXPECT_EQ(x11.property(0x7fffffff, "_NET_WM_NAME"), "") << "no such window";
}

TEST(X11Connection, DoesNothingWithoutADisplay) {
    const QByteArray display = qgetenv("DISPLAY");
    qputenv("DISPLAY", ":no-such-display");
    const X11Connection x11;
    qputenv("DISPLAY", display);
    EXPECT_FALSE(x11.isOpen());
    EXPECT_EQ(x11.property(x11.root(), "_NET_WM_NAME"), "");
    x11.askWindowManager("_NET_ACTIVE_WINDOW", x11.root(), {});
}

TEST(X11Events, HearsOfAChangeAlsoWhileAnswersAreWaitedFor) {
    X11Events events;
    const uint32_t mask = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_change_window_attributes(events.x11, events.x11.root(), XCB_CW_EVENT_MASK, &mask);
    events.x11.flush();
    const X11Connection other;
    const xcb_atom_t name = other.atom("VELMORA_TEST");
    int changes = 0;
    QObject::connect(&events, &X11Events::happened, [&](const xcb_generic_event_t &event) {
        changes += (event.response_type & 0x7f) == XCB_PROPERTY_NOTIFY &&
                   reinterpret_cast<const xcb_property_notify_event_t &>(event).atom == name;
    });
    for (int change = 1; change <= 3; ++change) {
        other.succeeded(xcb_change_property_checked(other, XCB_PROP_MODE_REPLACE, other.root(), name, XCB_ATOM_CARDINAL,
                                                    32, 1, &change));
        EXPECT_EQ(events.x11.numbers(events.x11.root(), "VELMORA_TEST"), QList<quint32>({quint32(change)}));
        settle();
        EXPECT_EQ(changes, change);
    }
}
