#include "Platform/Windows/X11Selection.h"

#include "Platform/X11Connection.h"

#include <poll.h>
#include <unistd.h>

namespace {

constexpr quint32 mostTextBytes = 1 << 20;

// Asks the program that owns a selection for it, in one form after another.
class Owner {
public:
    // Of one form it gives no more than `mostBytes`. It may be silent for so many milliseconds.
    Owner(const char *selection, quint32 mostBytes, int longestSilence = 1000)
        : mostBytes(mostBytes), longestSilence(longestSilence), selection(x11.atom(selection)) {}

    // Whether anything was copied.
    bool exists() const { return owner != XCB_NONE; }

    // Whether another program has copied something since. This doesn't ask the owner, which may hang.
    bool isReplaced() const { return x11.ownerOf(selection) != owner; }

    bool offers(const char *form) const { return forms.contains(x11.atom(form)); }

    // Whether something else has been copied since.
    bool hasChanged() const { return readForms() != forms; }

    QStringList namesOfForms() const {
        QStringList names;
        for (const xcb_atom_t form : forms) {
            if (const auto name = x11.answer(xcb_get_atom_name_reply, xcb_get_atom_name(x11, form)))
                names += QString::fromLatin1(xcb_get_atom_name_name(name.get()), name->name_len);
        }
        return names;
    }

    QByteArray give(const char *form) const { return giveWhole(form).value_or(QByteArray()); }

    // The owner puts it into a property of our window. None when it doesn't answer, or it is too much. Some offer forms
    // that they can't give: those are empty.
    std::optional<QByteArray> giveWhole(const QByteArray &form) const {
        xcb_convert_selection(x11, window, selection, x11.atom(form), letterBox, XCB_CURRENT_TIME);
        x11.flush();
        const auto answer = await<xcb_selection_notify_event_t>(XCB_SELECTION_NOTIFY);
        if (answer && answer->property == XCB_NONE)
            return QByteArray();
        const Piece piece = answer ? look(mostBytes) : Piece();
        if (!piece || piece->bytes_after > 0)
            return {};
        if (piece->type != x11.atom("INCR"))
            return contentOf(piece);
        const bool saysItsSize = piece->value_len > 0;
        if (saysItsSize && *static_cast<quint32 *>(xcb_get_property_value(piece.get())) > mostBytes)
            return {};
        return collectPieces();
    }

private:
    using Piece = X11Connection::Owned<xcb_get_property_reply_t>;

    // Each is there when the one before has been taken away, and the last is empty. Of too many the rest is thrown
    // away unread: an owner that is left in the middle may serve nobody else.
    std::optional<QByteArray> collectPieces() const {
        QByteArray content;
        bool fits = true;
        for (askForMore(); const auto event = await<xcb_property_notify_event_t>(XCB_PROPERTY_NOTIFY);) {
            if (event->state != XCB_PROPERTY_NEW_VALUE)
                continue;
            const Piece piece = look(fits ? mostBytes : 0);
            askForMore();
            if (!piece)
                break;
            if (piece->value_len == 0 && piece->bytes_after == 0)
                return fits ? std::optional(content) : std::nullopt;
            content += contentOf(piece);
            fits = fits && content.size() + piece->bytes_after <= mostBytes;
        }
        return {};
    }

    Piece look(quint32 bytes) const {
        return x11.answer(xcb_get_property_reply,
                          xcb_get_property(x11, 0, window, letterBox, XCB_GET_PROPERTY_TYPE_ANY, 0, bytes / 4));
    }

    void askForMore() const {
        xcb_delete_property(x11, window, letterBox);
        x11.flush();
    }

    static QByteArray contentOf(const Piece &piece) {
        return QByteArray(static_cast<char *>(xcb_get_property_value(piece.get())),
                          xcb_get_property_value_length(piece.get()));
    }

    // The next event of a type; none when it is silent for too long.
    template <class Event>
    X11Connection::Owned<Event> await(uint8_t type) const {
        pollfd socket = {xcb_get_file_descriptor(x11), POLLIN, 0};
        do {
            while (auto event = X11Connection::Owned<xcb_generic_event_t>(xcb_poll_for_event(x11)))
                if ((event->response_type & 0x7f) == type)
                    return X11Connection::Owned<Event>(reinterpret_cast<Event *>(event.release()));
        } while (x11.isOpen() && poll(&socket, 1, longestSilence) > 0);
        return {};
    }

    QList<xcb_atom_t> readForms() const {
        const QByteArray targets = give("TARGETS");
        const auto first = reinterpret_cast<const xcb_atom_t *>(targets.constData());
        return {first, first + targets.size() / qsizetype(sizeof *first)};
    }

    const X11Connection x11;
    const xcb_window_t window = x11.createHiddenWindow();
    const xcb_atom_t letterBox = x11.atom(selectionLetterBox());
    const quint32 mostBytes;
    const int longestSilence;
    const xcb_atom_t selection;
    const xcb_window_t owner = x11.ownerOf(selection);
    const QList<xcb_atom_t> forms = readForms();
};

} // namespace

QByteArray selectionLetterBox() { return "VELMORA_CLIPBOARD_" + QByteArray::number(getpid()); }

QString readSelection(QClipboard::Mode mode, const char *except) {
    const Owner owner(mode == QClipboard::Selection ? "PRIMARY" : "CLIPBOARD", mostTextBytes);
    // An owner that doesn't answer for it counts as having said "secret".
    if (owner.offers(secrecyHint)) {
        if (const QByteArray said = owner.give(secrecyHint); said.isEmpty() || said == "secret")
            return {};
    } else if (owner.offers(except)) {
        return {};
    }
    // Some hand out Latin-1 whatever they are asked for.
    for (const char *form : {"UTF8_STRING", "text/plain;charset=utf-8", "STRING", "text/plain"}) {
        if (owner.offers(form)) {
            const QByteArray text = owner.give(form);
            if (owner.hasChanged()) // it may be a secret by now, or of another kind
                return {};
            return text.isValidUtf8() ? QString::fromUtf8(text) : QString::fromLatin1(text);
        }
    }
    return {};
}

std::optional<Copied> readClipboard() {
    for (int tries = 3; tries > 0; --tries) {
        const Owner owner("CLIPBOARD", mostCopiedBytes, longestConversion);
        const QStringList forms = owner.namesOfForms();
        if (forms.isEmpty() && owner.exists())
            break;
        const auto copied = readCopied(forms, [&](const QString &form) { return owner.giveWhole(form.toLatin1()); });
        if (!owner.isReplaced()) // else it is a mixture of two
            return copied;
    }
    return std::nullopt;
}
