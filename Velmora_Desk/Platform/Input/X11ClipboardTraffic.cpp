#include "Platform/Input/X11ClipboardTraffic.h"

#include <xcb/record.h>
#include <xcb/xcbext.h>

X11ClipboardTraffic::X11ClipboardTraffic(bool isOfSelectedToo)
    : selections{x11.atom("CLIPBOARD"), isOfSelectedToo ? xcb_atom_t(XCB_ATOM_PRIMARY) : x11.atom("CLIPBOARD")},
      context(x11.isOpen() ? xcb_generate_id(x11) : 0) {
    constexpr xcb_record_client_spec_t everybody = XCB_RECORD_CS_ALL_CLIENTS;
    xcb_record_range_t range = {};
    range.core_requests = {XCB_SET_SELECTION_OWNER, XCB_SEND_EVENT}; // and what has its number in between
    if (!x11.succeeded(xcb_record_create_context_checked(x11, context, 0, 1, 1, &everybody, &range)))
        return;
    const auto cookie = xcb_record_enable_context(recording, context);
    recording.answer(xcb_record_enable_context_reply, cookie); // that it has begun
    request = cookie.sequence;
}

// The display doesn't listen to a connection that still gets answers.
X11ClipboardTraffic::~X11ClipboardTraffic() {
    if (request) {
        xcb_record_disable_context(x11, context);
        xcb_record_free_context(x11, context);
        x11.sync();
    }
}

QList<X11ClipboardTraffic::Event> X11ClipboardTraffic::take() {
    QList<Event> events;
    void *answer = nullptr;
    while (request && recording.isOpen() && xcb_poll_for_reply(recording, request, &answer, nullptr) && answer) {
        const X11Connection::Owned<xcb_record_enable_context_reply_t> recorded(
            static_cast<xcb_record_enable_context_reply_t *>(answer));
        // Requests of one program, each with its size in units of four bytes.
        const uint8_t *next = xcb_record_enable_context_data(recorded.get());
        const uint8_t *const end = next + xcb_record_enable_context_data_length(recorded.get());
        while (end - next >= qsizetype(sizeof(xcb_set_selection_owner_request_t))) {
            const auto &copying = *reinterpret_cast<const xcb_set_selection_owner_request_t *>(next);
            const auto &sending = *reinterpret_cast<const xcb_send_event_request_t *>(next);
            if (copying.major_opcode == XCB_SET_SELECTION_OWNER && copying.selection == selections.first()) {
                events += Event{copying.owner};
            } else if (sending.major_opcode == XCB_SEND_EVENT && end - next >= qsizetype(sizeof sending)) {
                // By this the program that holds it says that it has handed it out, or that it can't in this form.
                const auto &given = reinterpret_cast<const xcb_selection_notify_event_t &>(sending.event);
                if ((given.response_type & 0x7f) == XCB_SELECTION_NOTIFY && selections.contains(given.selection) &&
                    given.property != XCB_NONE && given.property != ourLetterBox)
                    events += Event{given.requestor, given.target};
            }
            next += std::max<qsizetype>(copying.length, 1) * 4;
        }
    }
    return events;
}
