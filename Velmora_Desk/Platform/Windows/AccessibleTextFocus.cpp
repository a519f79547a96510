#include "Platform/Windows/AccessibleTextFocus.h"

#include "Base/Text.h"

#include <QGuiApplication>
#include <QInputMethod>

#include <unistd.h>

namespace {

const QString busName = "velmora-accessibility";
const QString events = "org.a11y.atspi.Event.Object";
const QString registry = "org.a11y.atspi.Registry";
const QString dbus = "org.freedesktop.DBus";

// A program that comes to the front counts as having no text field unless it reports one within this time.
constexpr auto answeringTime = 250ms;
// A program hears of a click later than we do, may only begin to describe itself when it is first asked, and is busy
// while it starts. Firefox tells even later of what kind the text fields in its pages are.
constexpr std::chrono::milliseconds pausesBetweenQuestions[] = {120ms, 1000ms, 5000ms};

// Some programs tell that lists and tabs have got the focus, while one still writes in a text field of before.
constexpr qsizetype mostRemembered = 5;

// So many characters before a text that is being written are enough to know them again.
constexpr int knownBefore = 100;

// What follows those that stood there `before`. The program may have corrected them, too; in doubt they are longer.
TextFocus::NewText textAfter(const QString &before, const QString &text) {
    const qsizetype begin = text.indexOf(before); // pages may write something before them, too
    qsizetype kept = begin + before.size();
    if (begin < 0) {
        const std::vector<int> differences = differencesOfBeginnings(before, text);
        kept = differences.rend() - std::min_element(differences.rbegin(), differences.rend()) - 1;
    }
    return {text.sliced(kept), kept <= before.size() / 2};
}

} // namespace

std::unique_ptr<TextFocus> TextFocus::create(Clock &clock, Queue &main) {
    return std::make_unique<AccessibleTextFocus>(clock, main);
}

AccessibleTextFocus::AccessibleTextFocus(Clock &clock, Queue &main)
    : clock(clock), main(main), writing("focus", changes, [this] { return read(); }) {
    writing.refresh();
    connect(qGuiApp, &QGuiApplication::focusObjectChanged, this, [this] {
        isInOurs = QInputMethod::queryFocusObject(Qt::ImEnabled, {}).toBool();
        changes.notify();
    });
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
    if (processId == getpid())
        return isInOurs;
    if (writing.get().contains(processId))
        return true;
    return processId != 0 && processId == undecidedProcess ? std::nullopt : std::optional(false);
}

std::optional<bool> AccessibleTextFocus::isInTerminal(qint64 processId) const {
    const auto field = writing.get().value(processId);
    return field ? std::optional(field->isTerminal) : std::nullopt;
}

bool AccessibleTextFocus::isInDrawing(qint64 processId) const {
    return writing.get().drawing.values().contains(processId);
}

bool AccessibleTextFocus::isInTable(qint64 processId) const {
    const auto field = writing.get().value(processId);
    return field && field->isTable;
}

QString AccessibleTextFocus::cellIn(qint64 processId) const {
    const auto field = writing.get().value(processId);
    const std::lock_guard lock(mutex);
    return field ? cells.value(field->program) : QString();
}

bool AccessibleTextFocus::knows(qint64 processId) {
    const QDBusConnection own = AccessibleElement::connectToBus("velmora-programs"); // the other is for the reading
    return std::ranges::any_of(AccessibleElement::programs(own), [&](const AccessibleElement &program) {
        return program.processId() == processId && !program.suffersFromQuestions();
    });
}

QList<quint16> AccessibleTextFocus::keysToLeaveSelection(qint64 processId) {
    const auto field = writing.get().value(processId);
    return field ? field->keysToLeaveSelection() : QList<quint16>();
}

bool AccessibleTextFocus::isBareTerminal(qint64 processId) const {
    const auto field = writing.get().value(processId);
    return field && field->isBareTerminal();
}

TextFocus::Place AccessibleTextFocus::notePlace(qint64 processId) {
    const auto field = writing.get().value(processId);
    const auto caret = field ? field->findCaret() : std::nullopt;
    if (!caret)
        return {};
    const AccessibleElement paragraph = caret->paragraph;
    const int begin = std::max(0, caret->offset - knownBefore);
    const auto before = paragraph.textBetween(begin, caret->offset);
    if (!before)
        return {};
    return [=, this]() -> std::optional<NewText> {
        const auto fieldNow = writing.get().value(processId); // in word processors each paragraph is one
        const auto now = fieldNow ? fieldNow->findCaret() : std::nullopt;
        // What stood right in a page may get a paragraph of its own.
        const bool isHere = now && (now->paragraph.path == paragraph.path || now->paragraph.isWithin(paragraph));
        const auto text = isHere ? now->paragraph.textBetween(begin, now->offset) : std::nullopt;
        if (!text)
            return std::nullopt;
        NewText found = textAfter(*before, *text);
        found.mayLoseBlank = now->paragraph.mayLoseBlankAt(now->offset);
        return found;
    };
}

// GTK 4.8 tells that a text has lost it to a new window, but not what has it there: until the program has been asked,
// one writes on.
void AccessibleTextFocus::focusChanged(const QDBusMessage &event) {
    if (event.arguments().value(1).toInt() == 1)
        writing.refreshAfter([this, program = event.service(), path = event.path()] { setFocused(program, path); });
    askLater(0);
}

// By the table, too: another sheet is one. A reading may take seconds, and the text come before that.
void AccessibleTextFocus::cellChanged(const QDBusMessage &event) {
    const std::lock_guard lock(mutex);
    cells[event.service()] = event.path() + ' ' + event.arguments().value(1).toString();
}

void AccessibleTextFocus::ownerChanged(const QString &program, const QString &, const QString &now) {
    if (!now.isEmpty())
        return;
    {
        const std::lock_guard lock(mutex);
        cells.remove(program);
    }
    writing.refreshAfter([this, program] {
        focused.remove(program);
        changed += program;
    });
}

// A program that has just started reports its focus before it can answer questions about it, or not at all.
void AccessibleTextFocus::programsChanged() {
    secondLook = clock.after(100ms, main, [this] {
        writing.refreshAfter([this] {
            areProgramsNew = true;
            changed += QSet(focused.keyBegin(), focused.keyEnd());
        });
        askAgain(0);
    });
}

void AccessibleTextFocus::askAgain(qsizetype attempt) {
    if (askedProcess == getpid())
        return;
    writing.refreshAfter([this, processId = askedProcess] { soughtProcess = processId; });
    askLater(attempt);
}

void AccessibleTextFocus::askLater(qsizetype attempt) {
    if (attempt < std::ssize(pausesBetweenQuestions))
        nextQuestion = clock.after(pausesBetweenQuestions[attempt], main, [=, this] { askAgain(attempt + 1); });
}

AccessibleTextFocus::TextFields AccessibleTextFocus::read() {
    if (!bus.isConnected())
        connectToBus();
    if (std::exchange(areProgramsNew, false))
        requested.request(bus);
    if (const qint64 processId = std::exchange(soughtProcess, 0))
        search(processId);
    for (const QString &program : std::exchange(changed, {})) {
        const AccessibleElement whole{bus, program, AccessibleElement::root};
        if (whole.suffersFromQuestions())
            continue;
        auto field = textFieldOf(program);
        if (!field && std::ranges::any_of(fields, [&](const auto &each) { return each->program == program; })) {
            if (whole.isHanging()) // one will go on writing where one did
                continue;
            findFocusIn(whole); // which may have gone on without a word
            field = textFieldOf(program);
            if (!field && whole.isHanging()) // since then
                continue;
        }
        if (field)
            fields.insert(field->windowProcessId(), field);
        else
            fields.removeIf([&](const auto &process) { return process.value()->program == program; });
        const AccessibleElement latest{bus, program, focused.value(program).value(0)};
        fields.drawing.remove(program);
        if (!field && latest.hasFocus() && latest.isDrawn())
            fields.drawing.insert(program, latest.windowProcessId());
    }
    return fields;
}

std::optional<AccessibleTextFocus::TextField> AccessibleTextFocus::textFieldOf(const QString &program) const {
    if (AccessibleElement{bus, program, {}}.processId() == getpid())
        return std::nullopt;
    QStringList paths = focused.value(program);
    for (const auto &field : fields) {
        if (field->program == program) // one may write there for long, and the lists go on telling
            paths += field->path;
    }
    for (const QString &path : std::as_const(paths)) {
        const AccessibleElement element{bus, program, path};
        if (element.hasFocus() && element.takesText())
            return TextField{element, element.isTerminal(), element.isTable()};
    }
    return std::nullopt;
}

void AccessibleTextFocus::connectToBus() {
    bus = AccessibleElement::connectToBus(busName);
    requested = AccessibleEvents({"object:state-changed:focused", "object:active-descendant-changed"});
    areProgramsNew = true;
    bus.connect({}, {}, events, "StateChanged", {"focused"}, {}, this, SLOT(focusChanged(QDBusMessage)));
    bus.connect({}, {}, events, "ActiveDescendantChanged", this, SLOT(cellChanged(QDBusMessage)));
    bus.connect(dbus, {}, dbus, "NameOwnerChanged", this, SLOT(ownerChanged(QString, QString, QString)));
    bus.connect(registry, AccessibleElement::root, events, "ChildrenChanged", this, SLOT(programsChanged()));
}

void AccessibleTextFocus::search(qint64 processId) {
    for (const AccessibleElement &program : AccessibleElement::programs(bus)) {
        if (program.processId() != processId || program.suffersFromQuestions())
            continue;
        if (!textFieldOf(program.program)) // a search may take seconds
            findFocusIn(program);
        changed += program.program;
    }
    if (const auto field = fields.value(processId)) // which may be in a page
        changed += field->program;
}

void AccessibleTextFocus::findFocusIn(const AccessibleElement &program) {
    const AccessibleElement known{bus, program.program, focused.value(program.program).value(0)};
    const bool isKnown = known.hasFocus() && !known.isContainer();
    if (const auto element = isKnown ? std::nullopt : program.findFocused())
        setFocused(element->program, element->path);
}

void AccessibleTextFocus::setFocused(const QString &program, const QString &path) {
    QStringList &paths = focused[program];
    paths.removeAll(path);
    paths.prepend(path);
    paths.resize(std::min(paths.size(), mostRemembered));
    changed += program;
}
