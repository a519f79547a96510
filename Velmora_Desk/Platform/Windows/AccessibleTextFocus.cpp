#include "Platform/Windows/AccessibleTextFocus.h"

namespace {

const QString busName = "velmora-accessibility";
const QString events = "org.a11y.atspi.Event.Object";
const QString registry = "org.a11y.atspi.Registry";
const QString dbus = "org.freedesktop.DBus";

// A program that comes to the front counts as having no text field unless it reports one within this time.
constexpr auto answeringTime = 250ms;
// A program hears of a click later than we do, may only begin to describe itself when it is first asked, and is busy
// while it starts.
constexpr std::chrono::milliseconds pausesBetweenQuestions[] = {120ms, 1000ms, 5000ms};

} // namespace

std::unique_ptr<TextFocus> TextFocus::create(Clock &clock, Queue &main) {
    return std::make_unique<AccessibleTextFocus>(clock, main);
}

AccessibleTextFocus::AccessibleTextFocus(Clock &clock, Queue &main)
    : clock(clock), main(main), writing("focus", changes, [this] { return read(); }) {
    writing.refresh();
}

void AccessibleTextFocus::ask(qint64 processId) {
    if (std::exchange(askedProcess, processId) != processId) {
        undecidedProcess = processId;
        decision = clock.after(answeringTime, main, [this] {
            undecidedProcess = 0;
            changes.notify();
        });
    }
    askAgain(0);
}

std::optional<bool> AccessibleTextFocus::isIn(qint64 processId) const {
    if (writing.get().contains(processId))
        return true;
    return processId != 0 && processId == undecidedProcess ? std::nullopt : std::optional(false);
}

bool AccessibleTextFocus::leaveSelection(qint64 processId) {
    const auto field = writing.get().value(processId);
    return !field || field->leaveSelection();
}

void AccessibleTextFocus::focusChanged(const QDBusMessage &event) {
    const bool hasGot = event.arguments().value(1).toInt() == 1;
    writing.refreshAfter([this, hasGot, program = event.service(), path = event.path()] {
        const AccessibleElement known{bus, program, focused.value(program)};
        // Some programs say of a tab or a list that it has got the focus while a text field keeps it.
        if (hasGot && processes.contains(program) && known.hasFocus() &&
            !AccessibleElement{bus, program, path}.takesText())
            return;
        if (hasGot || known.path == path) // else another one has got it already
            setFocused(program, hasGot ? path : QString());
    });
}

void AccessibleTextFocus::ownerChanged(const QString &program, const QString &, const QString &now) {
    if (now.isEmpty())
        writing.refreshAfter([this, program] { setFocused(program, {}); });
}

// A program that has just started reports its focus before it can answer questions about it, or not at all.
void AccessibleTextFocus::programsChanged() {
    secondLook = clock.after(100ms, main, [this] {
        writing.refreshAfter([this] { changed += QSet(focused.keyBegin(), focused.keyEnd()); });
        askAgain(0);
    });
}

void AccessibleTextFocus::askAgain(qsizetype attempt) {
    writing.refreshAfter([this, processId = askedProcess] { soughtProcess = processId; });
    if (attempt < std::ssize(pausesBetweenQuestions))
        nextQuestion = clock.after(pausesBetweenQuestions[attempt], main, [=, this] { askAgain(attempt + 1); });
}

AccessibleTextFocus::TextFields AccessibleTextFocus::read() {
    if (!bus.isConnected())
        connectToBus();
    if (const qint64 processId = std::exchange(soughtProcess, 0))
        search(processId);
    for (const QString &program : std::exchange(changed, {})) {
        const AccessibleElement element{bus, program, focused.value(program)};
        if (!element.path.isEmpty() && element.takesText())
            processes.insert(program, element.processId());
        else
            processes.remove(program);
    }
    TextFields fields;
    for (const auto &[program, processId] : processes.asKeyValueRange())
        fields.insert(processId, AccessibleElement{bus, program, focused.value(program)});
    return fields;
}

void AccessibleTextFocus::connectToBus() {
    bus = AccessibleElement::connectToBus(busName, {"object:state-changed:focused"});
    bus.connect({}, {}, events, "StateChanged", {"focused"}, {}, this, SLOT(focusChanged(QDBusMessage)));
    bus.connect(dbus, {}, dbus, "NameOwnerChanged", this, SLOT(ownerChanged(QString, QString, QString)));
    bus.connect(registry, "/org/a11y/atspi/accessible/root", events, "ChildrenChanged", this, SLOT(programsChanged()));
}

void AccessibleTextFocus::search(qint64 processId) {
    for (const AccessibleElement &root : AccessibleElement::programs(bus)) {
        const AccessibleElement known{bus, root.program, focused.value(root.program)};
        if (root.processId() != processId || known.hasFocus())
            continue;
        if (const auto element = root.findFocused())
            setFocused(root.program, element->path);
    }
}

// `path` is empty when nothing in the program has the focus.
void AccessibleTextFocus::setFocused(const QString &program, const QString &path) {
    if (path.isEmpty())
        focused.remove(program);
    else
        focused.insert(program, path);
    changed += program;
}
